/** How loud a node was in the last third of a second, from 0 to 255. */
export class Meter {
  readonly node: AnalyserNode
  readonly #samples: Float32Array<ArrayBuffer>

  constructor(context: AudioContext) {
    this.node = new AnalyserNode(context, { fftSize: 16384 })
    this.#samples = new Float32Array(this.node.fftSize)
  }
  volume(): number {
    this.node.getFloatTimeDomainData(this.#samples)
    const peak = this.#samples.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0)
    return Math.min(255, Math.round(peak * 255))
  }
}

/** What a page may not hear is played here: the music that the computer plays. */
class Music {
  readonly output: GainNode
  readonly #notes: OscillatorNode

  constructor(context: AudioContext) {
    this.output = new GainNode(context, { gain: 0.2 })
    this.#notes = new OscillatorNode(context, { frequency: 440 })
    // A second voice moves the first one up and down.
    const tune = new OscillatorNode(context, { type: 'square', frequency: 2 })
    const step = new GainNode(context, { gain: 90 })
    tune.connect(step).connect(this.#notes.frequency)
    this.#notes.connect(this.output)
    this.#notes.start()
    tune.start()
  }
}

export type MicSwitches = Pick<
  MediaTrackConstraints,
  'echoCancellation' | 'noiseSuppression' | 'autoGainControl'
>

/** The microphone as it is sent. The device is open only while somebody needs it. */
export class Microphone {
  readonly #context: AudioContext
  readonly #meter: Meter
  readonly #gain: GainNode
  readonly #sent: MediaStreamAudioDestinationNode
  #opening?: Promise<MediaStream>
  #source?: MediaStreamAudioSourceNode
  #switches: MicSwitches = {}
  #music?: Music
  deviceId = ''

  constructor(context: AudioContext) {
    this.#context = context
    this.#meter = new Meter(context)
    this.#gain = new GainNode(context)
    this.#sent = new MediaStreamAudioDestinationNode(context, { channelCount: 1 })
    this.#meter.node.connect(this.#gain).connect(this.#sent)
  }

  get track(): MediaStreamTrack {
    return this.#sent.stream.getAudioTracks()[0]
  }
  get volume(): number {
    return this.#opening && this.#gain.gain.value ? this.#meter.volume() : 0
  }
  set loudness(percent: number) {
    this.#gain.gain.value = percent / 100
  }

  /** Sends the computer's music beside the voice. */
  set hasMusic(on: boolean) {
    if (on) (this.#music ??= new Music(this.#context)).output.connect(this.#sent)
    else this.#music?.output.disconnect()
  }

  async open(): Promise<void> {
    if (this.#opening) return
    const deviceId = this.deviceId ? { exact: this.deviceId } : undefined
    const opening = navigator.mediaDevices.getUserMedia({ audio: { deviceId, ...this.#switches } })
    this.#opening = opening
    const stream = await opening
    if (this.#opening !== opening) return
    this.#source = this.#context.createMediaStreamSource(stream)
    this.#source.connect(this.#meter.node)
  }
  close(): void {
    this.#opening?.then((stream) => stream.getTracks().forEach((track) => track.stop())).catch(() => {})
    this.#opening = undefined
    this.#source?.disconnect()
  }

  async use(deviceId: string): Promise<void> {
    const isOpen = this.#opening !== undefined
    this.close()
    this.deviceId = deviceId
    if (isOpen) await this.open()
  }
  async setSwitches(switches: MicSwitches): Promise<void> {
    this.#switches = { ...this.#switches, ...switches }
    const stream = await this.#opening
    await stream?.getAudioTracks()[0].applyConstraints(this.#switches)
  }

  /** Lets the user hear the own microphone. */
  listenThrough(speaker: Speaker): () => void {
    this.#gain.connect(speaker.input)
    return () => this.#gain.disconnect(speaker.input)
  }
}

/** Everything that the user hears, mixed into one audio element of the page. */
export class Speaker {
  readonly input: GainNode
  readonly #mix: MediaStreamAudioDestinationNode
  readonly #element = new Audio()
  deviceId = ''

  constructor(context: AudioContext) {
    this.#mix = new MediaStreamAudioDestinationNode(context, { channelCount: 1 })
    this.input = new GainNode(context)
    this.input.connect(this.#mix)
    this.#element.autoplay = true
    this.#element.dataset.voice = 'speaker'
    document.documentElement.append(this.#element)
  }
  set loudness(percent: number) {
    this.input.gain.value = percent / 100
  }
  /** The element costs processor time as long as it has the stream, even paused. */
  set isOn(on: boolean) {
    const stream = on ? this.#mix.stream : null
    if (this.#element.srcObject !== stream) this.#element.srcObject = stream
  }
  async use(deviceId: string): Promise<void> {
    this.deviceId = deviceId
    await this.#element.setSinkId(deviceId)
  }
  remove(): void {
    this.#element.remove()
  }
}

/** The sound that comes from one other user. */
export class Voice {
  readonly #meter: Meter
  readonly #gain: GainNode
  readonly #source: MediaStreamAudioSourceNode
  /** Chromium gives a remote stream to the audio graph only while an element plays it too. */
  readonly #element = new Audio()

  constructor(context: AudioContext, speaker: Speaker, stream: MediaStream, loudness: number) {
    this.#meter = new Meter(context)
    this.#gain = new GainNode(context)
    this.#source = new MediaStreamAudioSourceNode(context, { mediaStream: stream })
    this.#source.connect(this.#meter.node).connect(this.#gain).connect(speaker.input)
    this.#element.muted = true
    this.#element.srcObject = stream
    this.loudness = loudness
  }
  get volume(): number {
    return this.#meter.volume()
  }
  set loudness(percent: number) {
    this.#gain.gain.value = percent / 100
  }
  end(): void {
    this.#element.srcObject = null
    this.#source.disconnect()
    this.#gain.disconnect()
  }
}
