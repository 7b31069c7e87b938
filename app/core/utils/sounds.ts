import { SOUND_EFFECT_TYPE, STORAGE_PLAY_ANIMATE_AUDIO, STORAGE_UID } from '../constants'
import { jsonStorage, sessionValues } from '../storage'

export type SoundSwitch = keyof typeof SOUND_EFFECT_TYPE
export type SoundEffect = Lowercase<SoundSwitch>

const VOLUME = 0.3
const NOTE_SPACING = 0.08
const NOTE_LENGTH = 0.22
/** An effect that can't be heard within this time, in milliseconds, isn't played. */
const LATEST_START = 500

/** The notes of each effect in Hz: what begins rises, what ends falls. */
const MELODIES: Record<SoundEffect, number[]> = {
  new_msg: [1047, 1397],
  user_join_voice: [587, 880],
  user_left_voice: [880, 587],
  left_voice: [659, 494, 370],
  open_mic: [659, 784],
  close_mic: [784, 659],
  quit_mute: [440, 554],
  mute: [554, 440],
  start_key_speak: [988],
  end_key_speak: [740],
}

let output: AudioContext | undefined
/** How many effects wait or sound. */
let playing = 0

/** Lets the output rest after an effect: a running one costs processor time even while it is silent. */
function endEffect(context: AudioContext) {
  if (--playing === 0) void context.suspend()
}

/** Plays a short sound, made on the spot. */
export function playAnimateAudio(name: SoundEffect): void {
  const context = (output ??= new AudioContext())
  const askedAt = performance.now()
  playing++
  const start = () => {
    // Browsers keep a page silent until its user presses something. What happened before that is old news by then.
    if (performance.now() - askedAt > LATEST_START) endEffect(context)
    else playMelody(context, MELODIES[name])
  }
  // The window may close first.
  context.resume().then(start, () => endEffect(context))
}

function playMelody(context: AudioContext, notes: number[]) {
  const tones = notes.map((frequency, index) => {
    const start = context.currentTime + index * NOTE_SPACING
    const end = start + NOTE_LENGTH
    const tone = new OscillatorNode(context, { type: 'triangle', frequency })
    const loudness = new GainNode(context, { gain: 0 })
    loudness.gain.setValueAtTime(0, start)
    loudness.gain.linearRampToValueAtTime(VOLUME, start + 0.008)
    loudness.gain.exponentialRampToValueAtTime(0.001, end)
    tone.connect(loudness).connect(context.destination)
    tone.start(start)
    tone.stop(end)
    return tone
  })
  tones.at(-1)!.onended = () => endEffect(context)
}

function storageKey(): string | undefined {
  const uid = sessionValues().getItem(STORAGE_UID)
  return uid ? `${STORAGE_PLAY_ANIMATE_AUDIO}_${uid}` : undefined
}

type Switches = Partial<Record<SoundSwitch, boolean>>

/**
 * Whether the signed-in user wants to hear an effect; without a name, all switches that the user has set.
 * Signed out it gives the empty text, which counts as off.
 */
export function getPlayAnimateAudioByStorage(name: SoundSwitch): boolean | ''
export function getPlayAnimateAudioByStorage(): Switches | ''
export function getPlayAnimateAudioByStorage(name?: SoundSwitch): boolean | Switches | '' {
  const key = storageKey()
  if (!key) return ''
  const switches = jsonStorage.get<Switches>(key) ?? {}
  return name ? Boolean(switches[name] ?? true) : switches
}

export function setPlayAnimateAudioToStorage(name?: SoundSwitch, on = false): void {
  const key = storageKey()
  if (key && name) jsonStorage.set(key, { ...jsonStorage.get<Switches>(key), [name]: on })
}
