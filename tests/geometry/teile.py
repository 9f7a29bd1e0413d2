#!/usr/bin/python3
# Everyday parts as STEP and STL with exact volume and area:   /usr/bin/python3 teile.py FOLDER
import gmsh, math, os, re, sys
ordner = sys.argv[1]; os.makedirs(ordner, exist_ok=True)
gmsh.initialize(); gmsh.option.setNumber("General.Terminal", 0)
occ, m, pi = gmsh.model.occ, gmsh.model, math.pi
koerper = lambda liste: [t for d, t in liste if d == 3]
weg = lambda a, b: koerper(occ.cut([(3, t) for t in a], [(3, t) for t in b])[0])
dazu = lambda a, b: koerper(occ.fuse([(3, t) for t in a], [(3, t) for t in b])[0])
q, z = lambda *x: [occ.addBox(*x)], lambda x, y, h0, h, r: [occ.addCylinder(x, y, h0, 0, 0, h, r)]
quer = lambda x, y, h, l, r: [occ.addCylinder(x, y, h, l, 0, 0, r)]
def gerundet(v, r, welche=lambda *kasten: True):
    occ.synchronize()
    k = {c[1] for f in m.getBoundary([(3, v[0])], oriented=False) for c in m.getBoundary([f], oriented=False)}
    return koerper(occ.fillet(v, [c for c in sorted(k) if welche(*m.getBoundingBox(1, c))], [r]))
def vieleck(p): return occ.addPlaneSurface([occ.addCurveLoop([occ.addLine(p[i - 1], p[i]) for i in range(len(p))])])
def flansch():
    f = weg(dazu(z(0, 0, 0, 12, 60), z(0, 0, 0, 40, 30)), z(0, 0, -1, 50, 20))
    return weg(f, [z(45 * math.cos(i * pi / 4), 45 * math.sin(i * pi / 4), -1, 14, 5.5)[0] for i in range(8)])
def winkel():
    w = gerundet(dazu(q(0, 0, 0, 60, 40, 6), q(0, 0, 0, 6, 40, 50)), 5, lambda a, b, c, d, e, f: max(abs(a - 6), abs(d - 6), abs(c - 6), abs(f - 6)) < .01)
    return weg(w, z(40, 20, -1, 10, 4.5) + quer(-1, 20, 32, 10, 4.5))
def gehaeuse():
    g = gerundet(q(0, 0, 0, 80, 50, 30), 6, lambda a, b, c, d, e, f: max(d - a, e - b) < .01)
    return weg(g, q(4, 4, 4, 72, 42, 40) + quer(-1, 25, 15, 10, 8))
def gewinde():
    p = [occ.addPoint(8 * math.cos(i * pi / 8), 8 * math.sin(i * pi / 8), 3 * i / 16) for i in range(65)]
    s = vieleck([occ.addPoint(8 + x, 0, h) for x, h in ((-.5, -1), (1.2, -.3), (1.2, .3), (-.5, 1))])
    g = koerper(occ.addPipe([(2, s)], occ.addWire([occ.addSpline(p)]))); occ.remove([(2, s)], True)
    return dazu(z(0, 0, -5, 22, 8), g)
def drehteil():
    p = [occ.addPoint(x, 0, h) for x, h in ((3, 0), (5, 2), (3.5, 5), (6, 9))]; a, b = occ.addPoint(2, 0, 0), occ.addPoint(2, 0, 9)
    f = occ.addPlaneSurface([occ.addCurveLoop([occ.addLine(a, p[0]), occ.addSpline(p), occ.addLine(p[3], b), occ.addLine(b, a)])])
    return koerper(occ.revolve([(2, f)], 0, 0, 0, 0, 0, 1, 2 * pi))
def schraube():
    s = vieleck([occ.addPoint(9 * math.cos(i * pi / 3), 9 * math.sin(i * pi / 3), 0) for i in range(6)])
    return dazu(koerper(occ.extrude([(2, s)], 0, 0, 7)), z(0, 0, 7, 40, 5))
teile = {
    "quader": lambda: q(0, 0, 0, 10, 6, 4), "zylinder": lambda: z(0, 0, 0, 10, 3), "kegelstumpf": lambda: [occ.addCone(0, 0, 0, 0, 0, 10, 5, 2)],
    "kegel": lambda: [occ.addCone(0, 0, 0, 0, 0, 10, 5, 0)], "kegel_auf_spitze": lambda: [occ.addCone(0, 0, 0, 0, 0, 10, 0, 5)],
    "kugel": lambda: [occ.addSphere(0, 0, 0, 5)], "kugelkappe": lambda: weg([occ.addSphere(0, 0, 0, 5)], q(-6, -6, -9, 12, 12, 12)), "torus": lambda: [occ.addTorus(0, 0, 0, 8, 2)],
    "lochplatte": lambda: weg(q(0, 0, 0, 120, 80, 8), z(60, 40, -1, 10, 16) + [z(x, y, -1, 10, 5)[0] for x in (15, 105) for y in (15, 65)]),
    "flansch": flansch, "winkel": winkel, "gerundet": lambda: gerundet(q(0, 0, 0, 10, 8, 6), 1), "gehaeuse": gehaeuse,
    "duennes_rohr": lambda: weg(z(0, 0, 0, 200, 20), z(0, 0, -1, 202, 19)), "schraube": schraube, "gewinde": gewinde,
    "welle": lambda: weg(dazu(dazu(z(0, 0, 0, 60, 15), z(0, 0, 60, 50, 12.5)), z(0, 0, 110, 30, 10)), q(-3, 7.5, 115, 6, 10, 20)),
    "stutzen": lambda: dazu(z(0, 0, 0, 10, 3), quer(0, 0, 5, 6, 2)), "kreuzrohr": lambda: dazu(z(0, 0, 0, 10, 3), quer(-6, 0, 5, 12, 2)),
    "drehteil": drehteil, "uebergang": lambda: koerper(occ.addThruSections([occ.addWire([occ.addCircle(0, 0, h, r)]) for h, r in ((0, 5), (6, 3), (12, 4))])),
    "rippenplatte": lambda: dazu(q(0, 0, 0, 100, 60, 3), [q(10 + 16 * i, 0, 3, 3, 60, 15)[0] for i in range(6)]),
    "lochblech": lambda: weg(q(0, 0, 0, 50, 50, 5), [z(5 + 10 * i, 5 + 10 * j, -1, 7, 2)[0] for i in range(5) for j in range(5)]),
    "langloch": lambda: weg(q(-30, -15, 0, 60, 30, 6), dazu(q(-10, -4, -1, 20, 8, 8), z(-10, 0, -1, 8, 4) + z(10, 0, -1, 8, 4))),
    "keil": lambda: [occ.addWedge(0, 0, 0, 10, 6, 8, ltx=3)], "hohlkasten": lambda: weg(q(0, 0, 0, 10, 10, 10), q(2, 2, 2, 6, 6, 6)),
    "zwei_quader": lambda: q(0, 0, 0, 4, 4, 4) + q(4, 4, 0, 4, 4, 4), "baugruppe": lambda: q(0, 0, 0, 40, 40, 5) + z(20, 20, 10, 30, 6) + q(0, 0, 50, 40, 40, 5)}

def einheit(text, alt, name, wert, art):  # the same numbers in another unit
    n = max(map(int, re.findall(r"^#(\d+)", text, re.M))); a = re.search(r"#(\d+) = (\( [^;]*" + re.escape(alt) + r"[^;]*\);)", text)
    return text.replace(a[0], f"#{a[1]} = ( CONVERSION_BASED_UNIT('{name}',#{n+2}) {art}_UNIT() NAMED_UNIT(#{n+3}) );\n#{n+1} = {a[2]}\n"
        f"#{n+2} = {art}_MEASURE_WITH_UNIT({art}_MEASURE({wert}),#{n+1});\n#{n+3} = DIMENSIONAL_EXPONENTS({'1.' if art == 'LENGTH' else '0.'},0.,0.,0.,0.,0.,0.);")
def ohne_naht(text):  # a full cylinder as many CAD systems write it: bounded by two circles, without a seam
    kante = dict(re.findall(r"#(\d+) = ORIENTED_EDGE\('',\*,\*,#(\d+),", text)); n = max(map(int, re.findall(r"^#(\d+)", text, re.M)))
    for schleife, liste in re.findall(r"#(\d+) = EDGE_LOOP\('',\(([^)]*)\)\)", text):
        e = re.findall(r"#(\d+)", liste)
        i = next((i for i in (0, 1) if len(e) == 4 and kante[e[i]] == kante[e[i + 2]] and kante[e[1 - i]] != kante[e[3 - i]]), None)
        if i is None: continue
        rand = re.search(rf"#(\d+) = (FACE_BOUND\('',#){schleife}(,\.[TF]\.\);)", text)
        text = text.replace(f"EDGE_LOOP('',({liste}))", f"EDGE_LOOP('',(#{e[1 - i]}))").replace(rand[0], f"{rand[0]}\n#{n+1} = {rand[2]}{n+2}{rand[3]}\n#{n+2} = EDGE_LOOP('',(#{e[3 - i]}));")
        text = re.sub(rf"(ADVANCED_FACE\('',\([^)]*#{rand[1]})(?=[,)])", rf"\1,#{n+1}", text); n += 2
    return text
def ablegen(name, text): open(f"{ordner}/{name}.step", "w").write(text)
werte = open(ordner + "/werte.tsv", "w"); print("part\tbodies\tfaces\tvolume\tarea", file=werte)
for name, bauen in teile.items():
    gmsh.clear(); m.add(name); v = bauen(); occ.synchronize(); f = m.getBoundary([(3, k) for k in v], combined=False, oriented=False)
    print(f"{name}\t{len(v)}\t{len(f)}\t{sum(occ.getMass(3, k) for k in v):.2f}\t{sum(occ.getMass(*x) for x in f):.2f}", file=werte)
    gmsh.write(f"{ordner}/{name}.step"); text = open(f"{ordner}/{name}.step").read()
    if name in ("lochplatte", "flansch"): ablegen(name + "_zoll", einheit(text, ".MILLI.,.METRE.", "INCH", "25.4", "LENGTH"))
    if name in ("zylinder", "lochplatte", "flansch", "welle", "duennes_rohr"): ablegen(name + "_ohne_naht", ohne_naht(text))
    if name == "kegelstumpf": ablegen(name + "_grad", einheit(re.sub(r"(CONICAL_SURFACE\('',#\d+,[^,]*,)([^)]*)", lambda a: a[1] + repr(math.degrees(float(a[2]))), text), ".RADIAN.", "DEGREE", "1.745329251994E-02", "PLANE_ANGLE"))
    if name == "baugruppe":  # the bolt turned and moved by its place in the assembly: (x, y, z) -> (z + 100, x, y)
        for a, b in (("#20 = CARTESIAN_POINT('',(0.,0.,0.))", "#20 = CARTESIAN_POINT('',(100.,0.,0.))"), ("#21 = DIRECTION('',(0.,0.,1.))", "#21 = DIRECTION('',(1.,0.,0.))"), ("#22 = DIRECTION('',(1.,0.,-0.))", "#22 = DIRECTION('',(0.,1.,0.))")):
            assert a in text; text = text.replace(a, b)
        ablegen(name + "_versetzt", text)
    # facets as a CAD program writes them: two triangles for a rectangle, 24 to a full turn
    spitz = name in ("kegel", "kegel_auf_spitze"); gmsh.option.setNumber("Mesh.MeshSizeFromCurvature", 0 if spitz else 24); gmsh.option.setNumber("Mesh.MeshSizeMax", 1 if spitz else 1e9)
    for k in m.getEntities(1):
        if m.getType(*k) == "Line": m.mesh.setTransfiniteCurve(k[1], 2)
    for x in m.getEntities(2):
        if m.getType(*x) == "Plane": m.mesh.setAlgorithm(2, x[1], 3)
    m.mesh.generate(2); gmsh.option.setNumber("Mesh.Binary", len(name) % 2); gmsh.write(f"{ordner}/{name}.stl")
