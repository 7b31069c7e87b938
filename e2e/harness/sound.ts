import type { Page } from 'playwright-core'

/** When something comes out of the client's speaker, or 0. The test microphones beep twice a second. */
export const nextSound = ({ page }: { page: Page }, patience = 1200): Promise<number> =>
  page.evaluate(async (limit) => {
    // A browser has one for each voice service.
    const speakers = [...document.querySelectorAll<HTMLAudioElement>('audio[data-voice=speaker]')]
    const stream = () => speakers.find(({ srcObject }) => srcObject)?.srcObject
    const start = Date.now()
    const pause = () => new Promise((resolve) => setTimeout(resolve, 10))
    // Outside a channel the speaker is off.
    while (!stream()) {
      if (Date.now() - start >= limit) return 0
      await pause()
    }
    const context = new AudioContext()
    const meter = new AnalyserNode(context, { fftSize: 16384 })
    context.createMediaStreamSource(stream() as MediaStream).connect(meter)
    const samples = new Float32Array(meter.fftSize)
    const isLoud = () => {
      meter.getFloatTimeDomainData(samples)
      return samples.some((sample) => sample > 0.05)
    }
    while (!isLoud() && Date.now() - start < limit) await pause()
    const heard = isLoud() ? Date.now() : 0
    void context.close()
    return heard
  }, patience)

export const hearsSomebody = async (client: { page: Page }): Promise<boolean> => (await nextSound(client)) > 0
