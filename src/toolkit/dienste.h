// File dialogs, messages, clipboard and pictures of the 3D view.
#pragma once

#include <string>
#include <string_view>

namespace korvex {

// The filter follows from the extension: ".inp" offers "*.inp *.kvx Files" and so on. The name in
// `pfad` is proposed. 0: the user gave up, pfad is empty.
int kwDateiname_bestimmen(int oeffnen, char* pfad, int, std::string_view endung, std::string_view titel);

int kwNachricht(int art, std::string_view text);  // 1: a message, 2: a question; 1 OK, 2 Cancel; any other: the last answer

// The frame being drawn. The writers return 0 when the file is complete.
int kwOpenGL_in_png(std::string_view pfad);
int kwOpenGL_in_tif(std::string_view pfad);
void kwPixmap_in_Zwischenablage();

void kwRecord_in_Zwischenablage(std::string_view text);
std::string kwRecord_aus_Zwischenablage();  // of any length; empty when the clipboard holds no text

// Offered, and not called yet.
void setRGB(unsigned char* farbe, int rot, int gruen, int blau);

// Two stopwatches. 11 and 21 start them; 12 and 22 give whole seconds, the others below 20 and 30 milliseconds.
int kwZeitdifferenz(int code);
void kwGetTime(long long* zeit);  // seconds since 1970, and microseconds

}  // namespace korvex
