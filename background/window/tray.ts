import { join } from 'node:path'
import { app, Menu, Tray } from 'electron'
import { log } from '../logs'
import { bringToFront } from './main-window'
import { paths } from '../paths'

/** Kept here, since the icon goes when its object is collected. */
let tray: Tray | undefined

export function createTray(): void {
  try {
    tray = new Tray(join(paths.ui, 'favicon.ico'))
    tray.setToolTip('Kivo')
    tray.setContextMenu(Menu.buildFromTemplate([{ label: '退出', click: () => app.quit() }]))
    tray.on('click', bringToFront)
  } catch (error) {
    log.error('create tray fail', error)
  }
}
