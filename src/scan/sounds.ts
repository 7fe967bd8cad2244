/**
 * The sounds of scanning, made on the device so that they start at once and need no file.
 * Pitch and shape are chosen for small loudspeakers in a loud shop: short and high for "good",
 * long and two-toned for "look at the screen". The two of every scan come first.
 */
const tones = {
  success: [{ pitch: 2800, ms: 90 }],
  error: [
    { pitch: 1500, ms: 120 },
    { pitch: 1000, ms: 120 },
    { pitch: 1500, ms: 120 },
    { pitch: 1000, ms: 160 },
  ],
  /** The back end is still being asked: a tick, so that nobody scans the piece again. */
  waiting: [{ pitch: 900, ms: 40 }],
  /** More pieces than there are, or than were asked for: two knocks. */
  shortage: [
    { pitch: 1900, ms: 110 },
    { pitch: 0, ms: 70 },
    { pitch: 1900, ms: 110 },
  ],
  /** Somebody else was faster: slowly down. */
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
let playing: { clip: Clip; until: number; source: AudioBufferSourceNode } | undefined

function render(clip: Clip, { sampleRate }: AudioContext) {
  const samples = tones[clip].flatMap(({ pitch, ms }) => {
    const length = Math.round((sampleRate * ms) / 1000)
    const edge = sampleRate * 0.003
    return Array.from({ length }, (_, index) => {
      // Nearly square waves are the loudest; soft edges keep them from cracking.
      const wave = Math.tanh(4 * Math.sin((2 * Math.PI * pitch * index) / sampleRate))
      return wave * Math.min(1, index / edge, (length - index) / edge)
    })
  })
  const buffer = context!.createBuffer(1, samples.length, sampleRate)
  buffer.getChannelData(0).set(samples)
  return buffer
}

function wake() {
  if (typeof AudioContext === 'undefined') return
  context ??= new AudioContext({ latencyHint: 'interactive' })
  if (context.state !== 'running') return context.resume()
}

/** Keeps the sound ready while somebody scans. Browsers want a touch first, so this is called again on each. */
export function wakeSound() {
  awake = true
  void wake()
}

/** A running context keeps the loudspeaker's power on, also in silence. */
export function restSound() {
  awake = false
  clearTimeout(resting)
  resting = setTimeout(() => !awake && context?.suspend(), 2000)
}

function start(clip: Clip, now: number) {
  playing?.source.stop()
  if (!clips.has(clip)) clips.set(clip, render(clip, context!))
  const source = context!.createBufferSource()
  source.buffer = clips.get(clip)!
  source.connect(context!.destination)
  source.start()
  playing = { clip, source, until: now + source.buffer.duration * 1000 }
  if (!awake) restSound()
}

function play(clip: Clip) {
  const now = performance.now()
  // One sound at a time. Only an error cuts in: a refused scan must not pass for a good one.
  if (playing && now < playing.until && (['success', 'waiting'].includes(clip) || playing.clip === 'error')) return
  const waking = wake()
  if (!waking) return context && start(clip, now)
  // A sound that can't be heard soon must not come later, with another scan.
  void waking.then(() => performance.now() - now < 300 && start(clip, performance.now()))
}

export const playSound = (clip: Clip) => void play(clip)
export const playSuccessSound = () => void play('success')
export const playErrorSound = () => void play('error')
