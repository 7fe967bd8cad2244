import { vi } from 'vitest'

/** Gives the device a loudspeaker. Returns a list to which each sound is added with its time. */
export function plugInLoudspeaker() {
  const played: [sound: 'tick' | 'success' | 'error', at: number][] = []
  vi.stubGlobal(
    'AudioContext',
    class {
      state = 'running'
      sampleRate = 8000
      destination = {}
      createBuffer = (_channels: number, length: number, rate: number) => ({
        duration: length / rate,
        getChannelData: () => new Float32Array(length),
      })
      createBufferSource = () => ({
        buffer: { duration: 0 },
        connect() {},
        stop() {},
        start() {
          const { duration } = this.buffer
          played.push([duration < 0.05 ? 'tick' : duration < 0.2 ? 'success' : 'error', performance.now()])
        },
      })
    },
  )
  return played
}
