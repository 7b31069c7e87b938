import { win32 } from 'node:path'
import { log } from '../logs'
import type { Registry } from './registry'

export const RUN_KEY = 'Software\\Microsoft\\Windows\\CurrentVersion\\Run'
export const SCHEME_KEY = 'Software\\Classes\\kivolive'
export const COMMAND_KEY = `${SCHEME_KEY}\\shell\\open\\command`

/** What the registry says about starting with the system. */
export async function checkAutoStart(registry: Registry, executable: string) {
  try {
    const command = (await registry.list(RUN_KEY)).Kivo ?? ''
    return { appAutoStart: command.includes(executable), startInTray: command.includes('--hidden') }
  } catch (error) {
    log.error('checkAutoStart fail', error)
    return { appAutoStart: false, startInTray: false }
  }
}

export async function setAutoStart(registry: Registry, executable: string, on: boolean, hidden: boolean) {
  if (on) {
    await registry
      .put(RUN_KEY, 'Kivo', `"${executable}"${hidden ? ' --hidden' : ''}`)
      .catch((error: unknown) => log.error('putValue fail', error))
    return
  }
  await registry.remove(RUN_KEY, 'Kivo').then(
    () => log.info('deleteValue success'),
    (error: unknown) => log.error('deleteValue fail', error),
  )
}

/** Registers `kivolive:` links with the system, unless a copy of the program has done so. */
export async function checkKivoliveProtocal(registry: Registry, executable: string): Promise<void> {
  try {
    const command = (await registry.list(COMMAND_KEY))['']
    if (command?.includes(`${win32.basename(executable)}" -- "%1"`)) {
      log.info('kivolive 协议已经注册过了')
      return
    }
    await registry.put(SCHEME_KEY, '', 'URL:kivolive')
    await registry.put(SCHEME_KEY, 'URL Protocol', '')
    await registry.put(COMMAND_KEY, '', `"${executable}" -- "%1"`)
    log.info('kivolive 协议注册成功')
  } catch (error) {
    log.error('checkKivoliveProtocal fail', error)
  }
}
