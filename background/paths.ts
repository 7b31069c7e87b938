import { mkdirSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { app } from 'electron'
import { switchValue } from './command-line'

// Settings, logs and the rule of one running copy all go by this folder. Released copies have one place for it.
const profile = app.isPackaged
  ? undefined
  : (switchValue(process.argv, 'profile') ?? switchValue(process.argv, 'user-data-dir'))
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
  knownFiles: join(data, 'known-files'),
  logs: join(data, 'logs'),
  ui: join(app.getAppPath(), 'ui'),
  preload: join(app.getAppPath(), 'preload.cjs'),
  pendingEvents: join(app.isPackaged ? programFolder : data, 'native.delay.msg'),
  /** Where update packages wait for the updater. */
  packages: join(programFolder, 'Resources'),
  /** Where an update leaves newer copies of the native files. */
  waitingFiles: join(programFolder, 'resources', 'app'),
  /** `kivo.dll`, `Update.exe` and `KivoOverlay.exe`. */
  nativeFiles: app.isPackaged ? programFolder : developmentFiles,
}
