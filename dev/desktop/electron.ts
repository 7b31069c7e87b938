/**
 * The part of the desktop shell's interface that the host process uses, over a Chromium window. The bundler puts
 * this module in the place of `electron`.
 */
import type * as Shell from 'electron'
import { app } from './app'
import { ipcMain } from './ipc'
import { net } from './net'
import { protocol } from './schemes'
import { clipboard, crashReporter, dialog, globalShortcut, Menu, nativeImage, shell, Tray } from './system'
import { BrowserWindow, screen } from './window'

type Plain = string | number | boolean | void | Promise<string | boolean | void>

/**
 * What a stand-in for `Whole` may be: a part of it whose functions take the same values. Results that are objects
 * of the shell are stand-ins themselves, and so are left out of the comparison, as are the many kinds of events.
 */
type PartOf<Whole> = {
  [Key in Exclude<keyof Whole, keyof NodeJS.EventEmitter>]?: Key extends 'prototype'
    ? PartOf<Whole[Key]>
    : Whole[Key] extends (...values: infer Values) => infer Result
      ? (...values: Values) => Result extends Plain ? Result : unknown
      : unknown
}

// The compiler compares all but `ipcMain`, which has nothing but events.
export default {
  app,
  BrowserWindow,
  clipboard,
  crashReporter,
  dialog,
  globalShortcut,
  Menu,
  nativeImage,
  net,
  protocol,
  screen,
  shell,
  Tray,
} satisfies { [Name in keyof typeof Shell]?: PartOf<(typeof Shell)[Name]> }

export {
  app,
  BrowserWindow,
  clipboard,
  crashReporter,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  nativeImage,
  net,
  protocol,
  screen,
  shell,
  Tray,
}
