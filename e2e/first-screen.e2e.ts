import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { root } from '../dev/desktop/root'
import { shots, startKivo } from './harness'

const SCRIPTS_LIMIT_KB = 300
const client = await (await startKivo({ own: true })).open()
const { page, control } = client

test('the first screen loads only what it shows', async () => {
  await page.waitForLoadState('networkidle')
  const scripts = await page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .map(({ name }) => new URL(name))
      .filter(({ origin, pathname }) => origin === location.origin && pathname.endsWith('.js'))
      .map(({ pathname }) => pathname),
  )
  const bytes = scripts.map((path) => gzipSync(readFileSync(join(root, 'dist/ui', path))).length)
  const size = Math.round(bytes.reduce((sum, length) => sum + length, 0) / 1024)
  console.log(`First screen: ${size} KB of compressed scripts, limit ${SCRIPTS_LIMIT_KB} KB`)
  expect(size).toBeGreaterThan(0)
  expect(size).toBeLessThan(SCRIPTS_LIMIT_KB)
  await shots(client, 'first-screen')
})

test('the page reaches the host only through its bridge, and a frame in it not at all', async () => {
  const found = await page.evaluate(() => {
    const frame = document.body.appendChild(document.createElement('iframe'))
    const reach = (place: object) =>
      ['kivoHost', 'require', 'process', 'module'].filter((name) => name in place)
    const names = [reach(window), reach(frame.contentWindow!)]
    frame.remove()
    return names
  })
  expect(found).toEqual([['kivoHost'], []])
})

// A Mac has no tray.
const testTray = test.skipIf(process.platform === 'darwin')
testTray('the window hides in the tray, comes back and ends from there', async () => {
  expect(await control.window()).toMatchObject({ width: 1300, height: 800, visible: true, focused: true })
  await page.evaluate(() => window.kivoHost!.send('window-event', 'window-close'))
  await expect.poll(control.window).toMatchObject({ visible: false, focused: false })
  await control.clickTray()
  expect(await control.window()).toMatchObject({ visible: true, focused: true })

  await control.clickTrayItem('退出')
  expect(await client.ended).toBe(0)
})
