import { EventEmitter } from 'node:events'

export const ipcMain = new EventEmitter()

/** Messages travel as text; bytes are marked so that the page gets them back as bytes. */
export const toText = (message: unknown): string =>
  JSON.stringify(message, function (this: Record<string, unknown>, key, value: unknown) {
    const original = this[key]
    return original instanceof Uint8Array ? { $bytes: Buffer.from(original).toString('base64') } : value
  })
