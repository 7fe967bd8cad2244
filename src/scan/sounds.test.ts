import { beforeEach, expect, test, vi } from 'vitest'
import { plugInLoudspeaker } from '#test/loudspeaker'
import type { Clip } from './sounds'

let now = 0
let played: ReturnType<typeof plugInLoudspeaker>

beforeEach(() => {
  vi.resetModules()
  now = 0
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  played = plugInLoudspeaker()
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
  [
    'an answer right behind the tick is heard',
    ['waiting', 300, 'success', 310],
    [
      ['tick', 300],
      ['success', 310],
    ],
  ],
])('the sounds of scans: %s', async (_case, asked, heard) => {
  const { playSound } = await import('./sounds')
  for (let index = 0; index < asked.length; index += 2) {
    now = asked[index + 1] as number
    playSound(asked[index] as Clip)
  }
  expect(played).toEqual(heard)
})
