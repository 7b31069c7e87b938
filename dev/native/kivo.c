/*
 * The native library for machines that lack the real one: the same functions, answering from memory.
 * Some answers come during the call and some later from another thread, as they may in the real library.
 * The functions that begin with dev_ are for tests.
 */
#include <pthread.h>
#include <spawn.h>
#include <stdarg.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

typedef void (*Answer)(const char *text);
extern char **environ;

static char journal[4096];
static bool mutex_held;
static char games[4096] = "{\"games\":[]}";
static Answer overlay_closed;
static Answer capture_finished;
static Answer capture_closed;
static Answer second_start;

static int note(const char *format, ...) {
  va_list values;
  va_start(values, format);
  vsnprintf(journal, sizeof journal, format, values);
  va_end(values);
  return 0;
}

struct Late {
  Answer answer;
  char text[1024];
};

static void *answer_late(void *argument) {
  struct Late *late = argument;
  usleep(5000);
  late->answer(late->text);
  free(late);
  return NULL;
}

static void later(Answer answer, const char *text) {
  if (!answer) return;
  struct Late *late = malloc(sizeof *late);
  late->answer = answer;
  snprintf(late->text, sizeof late->text, "%s", text);
  pthread_t thread;
  pthread_create(&thread, NULL, answer_late, late);
  pthread_detach(thread);
}

/* Updates and processes */

int startUpdate(const char *package, int mode, const char *version, const char *installer) {
  return note("startUpdate %s %d %s %s", package, mode, version, installer);
}

bool isUpdating(void) { return false; }

int createProcess(const char *path, const char *arguments, bool elevated) {
  note("createProcess %s [%s] %d", path, arguments, elevated);
  pid_t process;
  char *words[] = {(char *)path, *arguments ? (char *)arguments : NULL, NULL};
  return posix_spawn(&process, path, NULL, NULL, words, environ);
}

int isAdmin(void) { return geteuid() == 0 ? 0 : 1; }

int createKivoMutex(void) {
  if (mutex_held) return 1;
  mutex_held = true;
  return 0;
}

int closeKivoMutex(void) {
  mutex_held = false;
  return 0;
}

int setMultiInstanceNotify(Answer started) {
  second_start = started;
  return 0;
}

/* Figures of the machine */

int getHardwareInfo(Answer answer) {
  char text[1024];
  snprintf(text, sizeof text,
           "{\"TotalOfPhysicsMemory\":\"%lld\",\"Devices\":{\"Processor\":[{\"name\":\"Development CPU\"}],"
           "\"Display\":[{\"desc\":\"Development display\",\"name\":\"display0\"}],"
           "\"AudioEndpoint\":[],\"DiskDrive\":[]}}",
           (long long)sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGESIZE));
  later(answer, text);
  return 0;
}

int getKivoMmInfo(Answer answer) {
  answer("{\"MainProcessVMTotal\":\"209715200\",\"MainProcessVMPrivate\":\"104857600\","
         "\"SubProcess\":[{\"VMTotal\":\"104857601\",\"VMPrivate\":\"52428800\"}],\"PhysUsage\":\"40\"}");
  return 0;
}

int getKivoCpuInfo1(void) { return 0; }

int getKivoCpuInfo2(Answer answer) {
  later(answer, "{\"KivoUsage\":[{\"main\":\"1.5\"},{\"sub\":\"2\"}],\"TotalUsage\":\"12.5\"}");
  return 0;
}

/* Games */

/** Instead of looking at the machine: what `running-games.json` beside the game library says. */
static char running_games[1024];

int startGameMonitor(const char *library, const char *custom) {
  const char *name = strrchr(library, '/');
  int folder = name ? (int)(name - library) : 0;
  snprintf(running_games, sizeof running_games, "%.*s/running-games.json", folder, library);
  return note("startGameMonitor %s %s", library, custom);
}

int stopGameMonitor(void) { return note("stopGameMonitor"); }

int reloadGameLib(const char *library, const char *custom) {
  return note("reloadGameLib %s %s", library, custom);
}

int forceRefresh(void) { return note("forceRefresh"); }

int getAppList(Answer answer) {
  later(answer, "{\"apps\":["
                "{\"showname\":\"editor\",\"exe\":\"editor.exe\",\"path\":\"C:\\\\Tools\\\\editor.exe\","
                "\"title\":\"地图编辑器\",\"desc\":\"地图编辑器\"},"
                "{\"showname\":\"homemade\",\"exe\":\"homemade.exe\",\"path\":\"C:\\\\Games\\\\homemade.exe\","
                "\"title\":\"自制小游戏\",\"desc\":\"\"}]}");
  return 0;
}

int getGameList(Answer answer) {
  FILE *file = fopen(running_games, "r");
  if (file) {
    games[fread(games, 1, sizeof games - 1, file)] = 0;
    fclose(file);
  }
  answer(games);
  return 0;
}

int extractIcon(const char *path, Answer answer) {
  note("extractIcon %s", path);
  answer("{}");
  return 0;
}

int extractIconToBase64(const char *path, Answer answer) {
  note("extractIconToBase64 %s", path);
  later(answer, "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==");
  return 0;
}

int addCustomGame(int id, const char *executable, const char *description) {
  return note("addCustomGame %d %s %s", id, executable, description);
}

int removeCustomGame(int id) { return note("removeCustomGame %d", id); }

/* Overlay */

int startAloneWindow(int user, Answer closed) {
  overlay_closed = closed;
  return note("startAloneWindow %d", user);
}

int checkAloneWindow(Answer answer) {
  char text[128];
  snprintf(text, sizeof text, "{\"appStatus\":%d,\"shortcutKey\":\"Shift+F1\",\"shortcutKeyEnabled\":true}",
           overlay_closed == NULL);
  answer(text);
  return 0;
}

int addVoiceUser(const char *users) { return note("addVoiceUser %s", users); }
int removeVoiceUser(const char *ids) { return note("removeVoiceUser %s", ids); }
int clearVoiceUser(void) { return note("clearVoiceUser"); }
int setTalkingUser(const char *ids) { return note("setTalkingUser %s", ids); }
int callAloneWindowEditing(void) { return note("callAloneWindowEditing"); }

int stopAloneWindow(void) {
  later(overlay_closed, "{}");
  overlay_closed = NULL;
  return note("stopAloneWindow");
}

/* Screenshots */

int initScreenCapture(Answer finished, Answer closed) {
  capture_finished = finished;
  capture_closed = closed;
  return 0;
}

int callScreenCapture(void) {
  later(capture_finished, "{}");
  return note("callScreenCapture");
}

int checkScreenCapture(Answer answer) {
  answer("{}");
  return 0;
}

int freeScreenCapture(void) { return 0; }

/* What the system itself tells of keys */

static short keys[256];
static bool buttons_exchanged;

short GetAsyncKeyState(int key) {
  short state = keys[key];
  keys[key] &= (short)0x8000;
  return state;
}

int GetSystemMetrics(int index) { return index == 23 && buttons_exchanged; }

/* For tests */

void dev_hold_key(int key) { keys[key] = (short)0x8001; }
void dev_release_key(int key) { keys[key] &= 1; }
void dev_exchange_buttons(bool exchanged) { buttons_exchanged = exchanged; }

/** The last call of a function that takes texts or numbers, with its arguments. */
const char *dev_last_call(void) { return journal; }
void dev_set_games(const char *text) { snprintf(games, sizeof games, "%s", text); }
void dev_second_start(const char *command_line) { later(second_start, command_line); }
void dev_close_capture(void) { later(capture_closed, "{}"); }
