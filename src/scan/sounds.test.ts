import { beforeEach, expect, test, vi } from 'vitest'

let now = 0
let played: [clip: string, at: number][]

beforeEach(() => {
  vi.resetModules()
  now = 0
  played = []
  vi.spyOn(performance, 'now').mockImplementation(() => now)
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
          played.push([this.buffer.duration < 0.2 ? 'success' : 'error', now])
        },
      })
    },
  )
})

test.each([
  [
    'a fast run of scans piles nothing up',
    ['success', 0, 'success', 50, 'success', 200],
    [
      ['success', 0],
      ['success', 200],
    ],
  ],
  [
    'an error cuts into a beep, never the other way round',
    ['success', 0, 'error', 20, 'success', 60],
    [
      ['success', 0],
      ['error', 20],
    ],
  ],
  [
    'a second error waits for the end of the first',
    ['error', 0, 'error', 100, 'error', 600],
    [
      ['error', 0],
      ['error', 600],
    ],
  ],
])('%s', async (_case, asked, heard) => {
  const { playErrorSound, playSuccessSound } = await import('./sounds')
  for (let index = 0; index < asked.length; index += 2) {
    now = asked[index + 1] as number
    if (asked[index] === 'success') playSuccessSound()
    else playErrorSound()
  }
  expect(played).toEqual(heard)
})
