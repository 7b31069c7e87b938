import { mkdirSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { app } from 'electron'

function argument(name: string): string | undefined {
  return process.argv.find((text) => text.startsWith(`--${name}=`))?.slice(name.length + 3)
}

// Settings, logs and the rule of one running copy all go by this folder.
const profile = argument('profile') ?? argument('user-data-dir')
const data = profile ? resolve(profile) : join(app.getPath('appData'), 'Kivo')
// The shell takes only a folder that is there, and at the first start it isn't.
mkdirSync(data, { recursive: true })
app.setPath('userData', data)

const executable = app.getPath('exe')
const programFolder = dirname(executable)
const developmentFiles = join(app.getAppPath(), '..', 'static')

export const paths = {
  data,
  executable,
  settings: join(data, 'init.json'),
  logs: join(data, 'logs'),
  ui: join(app.getAppPath(), 'ui'),
  preload: join(app.getAppPath(), 'preload.cjs'),
  pendingEvents: join(app.isPackaged ? programFolder : data, 'native.delay.msg'),
  /** Where an update leaves newer copies of the native files. */
  waitingFiles: join(programFolder, 'resources', 'app'),
  /** `kivo.dll`, `Update.exe` and `KivoOverlay.exe`. */
  nativeFiles: app.isPackaged ? programFolder : developmentFiles,
}
