import { expect, test } from 'vitest'
import { shots, startKivo } from './harness'

const kivo = await startKivo()

test('the window opens, hides in the tray and comes back', async () => {
  const client = await kivo.open()
  const { page, control } = client
  expect(await control.window()).toMatchObject({ width: 1300, height: 800, visible: true, focused: true })
  await shots(client, 'first-screen')

  await page.evaluate(() => window.kivoHost!.send('window-event', 'window-close'))
  await expect.poll(control.window).toMatchObject({ visible: false, focused: false })
  await control.clickTray()
  expect(await control.window()).toMatchObject({ visible: true, focused: true })

  await control.clickTrayItem('退出')
  expect(await client.ended).toBe(0)
})
