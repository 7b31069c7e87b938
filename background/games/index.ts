import { join } from 'node:path'
import { createGameMonitor } from './game-monitor'
import { push } from '../messages'
import { native } from '../system/native-library'
import { paths } from '../paths'

export const gameMonitor = createGameMonitor({
  push,
  native,
  libraryFile: join(paths.data, 'gameLib.json'),
  customFile: join(paths.data, 'customGameLib.json'),
})
