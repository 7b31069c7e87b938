/** The knob's width; its centre travels the rest of the track. */
const KNOB_SIZE = 14

export interface Track {
  start: number
  length: number
  /** A vertical slider rises towards its start. */
  vertical: boolean
}

const usable = ({ length }: Track) => Math.max(length - KNOB_SIZE, 1)

/** The next whole number within the slider's range. */
const wholeValue = (value: number, maxValue: number) =>
  // The rounding takes away what division leaves behind, which would lift an exact value by one.
  Math.min(Math.max(Math.ceil(Number(value.toFixed(6))), 0), maxValue)

/** The value whose knob lies under a pressed point. */
export function pressedValue(point: number, track: Track, maxValue: number): number {
  const fromStart = point - track.start - KNOB_SIZE / 2
  const travelled = track.vertical ? usable(track) - fromStart : fromStart
  return wholeValue((travelled / usable(track)) * maxValue, maxValue)
}

/** The value after the pointer has moved from one point to another. */
export function draggedValue(base: number, from: number, to: number, track: Track, maxValue: number): number {
  const moved = track.vertical ? from - to : to - from
  return wholeValue(base + (moved / usable(track)) * maxValue, maxValue)
}

/** The value that a key gives, or nothing for a key that doesn't move the slider. */
export function steppedValue(key: string, value: number, maxValue: number): number | undefined {
  const page = Math.max(Math.round(maxValue / 10), 1)
  const steps: Record<string, number> = {
    ArrowLeft: -1,
    ArrowDown: -1,
    ArrowRight: 1,
    ArrowUp: 1,
    PageDown: -page,
    PageUp: page,
    Home: -maxValue,
    End: maxValue,
  }
  const step = steps[key]
  return step === undefined ? undefined : wholeValue(value + step, maxValue)
}
