import { whenIdle } from '@/platform/whenIdle'

/**
 * The sounds of scanning, generated on the device so that they start at once and need no file.
 * Pitch and shape are chosen for small loudspeakers in a loud shop: short and high for "good",
 * long and with two tones for "look at the screen". The two sounds of every scan come first.
 */
const tones = {
  success: [{ pitch: 2800, ms: 90 }],
  error: [
    { pitch: 1500, ms: 120 },
    { pitch: 1000, ms: 120 },
    { pitch: 1500, ms: 120 },
    { pitch: 1000, ms: 160 },
  ],
  /** The back end hasn't answered yet. A tick tells the user not to scan the piece again. */
  waiting: [{ pitch: 900, ms: 40 }],
  /** Two knocks, when there are more pieces than are in stock or than were ordered. */
  shortage: [
    { pitch: 1900, ms: 110 },
    { pitch: 0, ms: 70 },
    { pitch: 1900, ms: 110 },
  ],
  /** A slow falling tone, when somebody else was faster. */
  overtaken: [
    { pitch: 2000, ms: 180 },
    { pitch: 1400, ms: 180 },
    { pitch: 900, ms: 240 },
  ],
  created: [
    { pitch: 1500, ms: 90 },
    { pitch: 2000, ms: 90 },
    { pitch: 2800, ms: 140 },
  ],
  goodsOut: [
    { pitch: 1700, ms: 130 },
    { pitch: 2500, ms: 170 },
  ],
  goodsIn: [
    { pitch: 2500, ms: 130 },
    { pitch: 1700, ms: 170 },
  ],
}
export type Clip = keyof typeof tones

let context: AudioContext | undefined
const clips = new Map<Clip, AudioBuffer>()
let awake = false
let resting: ReturnType<typeof setTimeout> | undefined
let playing: { clip: Clip; source: AudioBufferSourceNode } | undefined
/** When the sound of the last result ends. The "waiting" tick isn't a result, and gives way to one. */
let resultEndsAt = -Infinity

function render(clip: Clip, { sampleRate }: AudioContext) {
  const samples = tones[clip].flatMap(({ pitch, ms }) => {
    const length = Math.round((sampleRate * ms) / 1000)
    const edge = sampleRate * 0.003
    return Array.from({ length }, (_, index) => {
      // Nearly square waves are the loudest; soft edges avoid crackling.
      const wave = Math.tanh(4 * Math.sin((2 * Math.PI * pitch * index) / sampleRate))
      return wave * Math.min(1, index / edge, (length - index) / edge)
    })
  })
  const buffer = context!.createBuffer(1, samples.length, sampleRate)
  buffer.getChannelData(0).set(samples)
  return buffer
}

function bufferOf(clip: Clip) {
  const known = clips.get(clip) ?? render(clip, context!)
  clips.set(clip, known)
  return known
}

function wake() {
  if (typeof AudioContext === 'undefined') return
  context ??= new AudioContext({ latencyHint: 'interactive' })
  if (context.state !== 'running') return context.resume()
}

/**
 * Keeps the audio output ready while somebody scans. Browsers allow sound only after a touch, so this is called on each
 * touch. The sound for a successful scan is generated in advance, so that the first scan needn't wait for it.
 */
export function wakeSound() {
  awake = true
  void wake()
  if (context && !clips.size) whenIdle(() => bufferOf('success'), 1000)
}

/** A running context keeps the loudspeaker switched on, even in silence. */
export function restSound() {
  awake = false
  clearTimeout(resting)
  resting = setTimeout(() => !awake && context?.suspend(), 2000)
}

function start(clip: Clip) {
  playing?.source.stop()
  const source = context!.createBufferSource()
  source.buffer = bufferOf(clip)
  source.connect(context!.destination)
  source.start()
  playing = { clip, source }
  if (clip !== 'waiting') resultEndsAt = performance.now() + source.buffer.duration * 1000
  if (!awake) restSound()
}

function play(clip: Clip) {
  const calledAt = performance.now()
  // One sound at a time. Only an error interrupts another one: a refused scan must not sound like a good one.
  if (calledAt < resultEndsAt && (['success', 'waiting'].includes(clip) || playing?.clip === 'error')) return
  const waking = wake()
  if (!waking) return context && start(clip)
  // A sound that would come late is dropped: it would seem to belong to another scan.
  void waking.then(() => performance.now() - calledAt < 300 && start(clip))
}

/** How long (ms) the last result still sounds, including a pause, without which two beeps would sound like one. */
export const soundLeft = () => Math.max(0, resultEndsAt + 60 - performance.now())

export const playSound = (clip: Clip) => void play(clip)
export const playSuccessSound = () => void play('success')
export const playErrorSound = () => void play('error')
