import { expect, test } from 'vitest'
import { hold, shots, startKivo } from './harness'

interface Answer {
  file: File
  src: string
}
type Crop = (options: { src: string; width: number; height: number }) => Promise<Answer>

const kivo = await startKivo()
const client = await kivo.open('阿狸不熬夜')
const { page } = client

test('a picture is cut to the size asked for, whatever the zoom', async () => {
  await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 500 })
    const context = canvas.getContext('2d')!
    context.fillStyle = 'red'
    context.fillRect(0, 0, 450, 500)
    context.fillStyle = 'blue'
    context.fillRect(450, 0, 450, 500)
    const { __vue_app__: app } = document.querySelector('#root') as unknown as {
      __vue_app__: { config: { globalProperties: { $utils: { imageCropper: Crop } } } }
    }
    const { imageCropper } = app.config.globalProperties.$utils
    Object.assign(window, { crop: imageCropper({ src: canvas.toDataURL(), width: 300, height: 120 }) })
  })
  const dialog = page.getByRole('dialog', { name: '图片裁切 300*120' })
  const area = dialog.getByRole('group')
  await area.hover()
  await shots(client, 'cropper')
  await page.mouse.wheel(0, -300)
  // Dragged far to the left, the picture ends at the edge of the box.
  await page.mouse.down()
  await page.mouse.move(0, 300, { steps: 4 })
  await page.mouse.move(0, 300)
  await page.mouse.up()
  await dialog.getByRole('button', { name: '确定' }).click()

  const cut = await page.evaluate(async () => {
    const { file, src } = await (window as unknown as { crop: Promise<Answer> }).crop
    const stored = new Image()
    stored.crossOrigin = 'anonymous'
    stored.src = src
    await stored.decode()
    const { naturalWidth: width, naturalHeight: height } = stored
    const context = new OffscreenCanvas(width, height).getContext('2d')!
    context.drawImage(stored, 0, 0)
    return { type: file.type, width, height, corner: [...context.getImageData(width - 1, 0, 1, 1).data] }
  })
  expect(cut).toEqual({ type: 'image/png', width: 300, height: 120, corner: [0, 0, 255, 255] })
})

test('the window may close before its picture has come', async () => {
  const release = await hold(page, '/favicon.ico')
  await page.evaluate(() => {
    const { __vue_app__: app } = document.querySelector('#root') as unknown as {
      __vue_app__: { config: { globalProperties: { $utils: { imageCropper: Crop } } } }
    }
    void app.config.globalProperties.$utils.imageCropper({
      src: '/favicon.ico?slow',
      width: 300,
      height: 120,
    })
  })
  const dialog = page.getByRole('dialog', { name: '图片裁切 300*120' })
  const image = await dialog.locator('img').elementHandle()
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })
  release()
  // An error that this raises in the page fails the file.
  await image!.evaluate((picture) => (picture as HTMLImageElement).decode())
})
