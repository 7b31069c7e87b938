/** A short tune that goes round and round: soft bells over two chords, made here when it is first wanted. */
const NOTE = 0.3
const TUNE = [
  72, 76, 79, 83, 79, 76, 74, 72, 69, 72, 76, 81, 76, 72, 71, 67, 65, 69, 72, 76, 72, 69, 67, 65, 67, 71, 74,
  79, 77, 74, 71, 67,
]
const BASS = [48, 45, 41, 43]
const LENGTH = TUNE.length * NOTE

const frequency = (key: number) => 440 * 2 ** ((key - 69) / 12)

async function render(): Promise<AudioBuffer> {
  const rate = 22_050
  const studio = new OfflineAudioContext(1, Math.round(LENGTH * rate), rate)
  function play(key: number, from: number, duration: number, loudness: number) {
    const voice = studio.createOscillator()
    const volume = studio.createGain()
    voice.type = 'triangle'
    voice.frequency.value = frequency(key)
    volume.gain.setValueAtTime(0.0001, from)
    volume.gain.exponentialRampToValueAtTime(loudness, from + 0.02)
    volume.gain.exponentialRampToValueAtTime(0.0001, from + duration)
    voice.connect(volume).connect(studio.destination)
    voice.start(from)
    voice.stop(from + duration)
  }
  for (const [place, key] of TUNE.entries()) play(key, place * NOTE, NOTE * 2.5, 0.12)
  for (const [place, key] of BASS.entries()) play(key, place * 8 * NOTE, NOTE * 8, 0.1)
  return studio.startRendering()
}

let player: Promise<AudioContext> | undefined

/** Starts the music, or lets it go on where the browser has held it back until a touch. */
export async function playMusic(): Promise<void> {
  player ??= render().then((tune) => {
    const context = new AudioContext()
    const source = context.createBufferSource()
    source.buffer = tune
    source.loop = true
    source.connect(context.destination)
    source.start()
    return context
  })
  const context = await player
  if (context.state === 'suspended') await context.resume()
}
