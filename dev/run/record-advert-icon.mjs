/** Draws the moving picture of the advert bar, a ringing megaphone, into `app/shell/root/icon-advert.webm`. */
import { writeFileSync } from 'node:fs'
import { chromium } from 'playwright-core'

const browser = await chromium.launch({ executablePath: process.env.KIVO_CHROMIUM ?? '/usr/bin/chromium' })
const page = await browser.newPage()
const video = await page.evaluate(async () => {
  const LENGTH = 1600
  const canvas = Object.assign(document.createElement('canvas'), { width: 40, height: 40 })
  const pen = canvas.getContext('2d')
  const horn = new Path2D('M5 16v8h6l14 7V9L11 16z')
  const waves = ['M30 15q4 5 0 10', 'M34 11q7 9 0 18'].map((path) => new Path2D(path))

  const draw = (time) => {
    const part = (time % LENGTH) / LENGTH
    pen.clearRect(0, 0, 40, 40)
    pen.save()
    pen.translate(15, 20)
    pen.rotate(0.12 * Math.sin(part * 2 * Math.PI * 2))
    pen.translate(-15, -20)
    pen.lineWidth = 2.5
    pen.lineCap = pen.lineJoin = 'round'
    pen.fillStyle = pen.strokeStyle = '#e9ae4a'
    pen.fill(horn)
    pen.stroke(horn)
    waves.forEach((wave, place) => {
      pen.globalAlpha = 0.2 + 0.8 * Math.max(0, Math.sin((part * 2 - place * 0.15) * 2 * Math.PI))
      pen.stroke(wave)
    })
    pen.restore()
  }

  const stream = canvas.captureStream(25)
  const recorder = new MediaRecorder(stream, {
    mimeType: 'video/webm;codecs=vp9',
    videoBitsPerSecond: 120_000,
  })
  const parts = []
  recorder.ondataavailable = ({ data }) => parts.push(data)
  const ended = new Promise((resolve) => (recorder.onstop = resolve))
  recorder.start()
  const start = performance.now()
  await new Promise((resolve) => {
    const next = () => {
      const time = performance.now() - start
      draw(time)
      if (time < LENGTH) requestAnimationFrame(next)
      else resolve()
    }
    next()
  })
  recorder.stop()
  await ended
  return [...new Uint8Array(await new Blob(parts).arrayBuffer())]
})
writeFileSync('app/shell/root/icon-advert.webm', Buffer.from(video))
await browser.close()
