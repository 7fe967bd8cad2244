import { afterEach, expect, test, vi } from 'vitest'
import { addTask, destroy } from './announcements'

const players: { path: string; onended?: () => void; onerror?: () => void }[] = []
vi.stubGlobal(
  'Audio',
  class {
    onended?: () => void
    onerror?: () => void
    constructor(readonly path: string) {
      players.push(this)
    }
    play = () => Promise.resolve()
    pause() {}
    removeAttribute() {}
  },
)
const heard = () => players.map(({ path }) => path)
const say = (id: string) => addTask({ id, name: id, data: `${id}.mp3` })
async function end(how: 'onended' | 'onerror' = 'onended') {
  players[players.length - 1][how]?.()
  await new Promise((resolve) => setTimeout(resolve))
}
afterEach(() => {
  destroy()
  players.length = 0
})

test('announcements play in turn, each waiting one once, and a broken file doesn’t stop the next', async () => {
  for (const id of ['a', 'b', 'b', 'a']) say(id)
  addTask({ id: 'c', name: 'without a file', data: '' })
  expect(heard()).toEqual(['a.mp3'])
  await end()
  await end('onerror')
  await end()
  expect(heard()).toEqual(['a.mp3', 'b.mp3', 'a.mp3'])
})

test('an announcement that a phone call has stopped delays the next one by half a minute at most', async () => {
  vi.useFakeTimers()
  for (const id of ['a', 'b']) say(id)
  await vi.advanceTimersByTimeAsync(30_000)
  vi.useRealTimers()
  expect(heard()).toEqual(['a.mp3', 'b.mp3'])
})

test('after silencing, waiting announcements aren’t played, and the next one is played at once', async () => {
  for (const id of ['a', 'b']) say(id)
  const [first] = players
  destroy()
  say('c')
  first.onended?.()
  await end()
  expect(heard()).toEqual(['a.mp3', 'c.mp3'])
})
