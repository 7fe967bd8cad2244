import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Bluetooth } from '@/platform'
import { inTurn } from '../../queue/turns'
import { printGoodsLabels } from './labels'
import { storage } from '#test/storage'

/** The texts that have reached the printer, and when the connection was closed, in seconds. */
let written: [at: number, text: string][]
let closedAt: number | undefined
let write: ReturnType<typeof vi.fn<(text: string) => Promise<unknown> | void>>
const began = Date.UTC(2026, 11, 1)
const now = () => Math.round((Date.now() - began) / 100) / 10
beforeEach(() => {
  vi.useFakeTimers({ now: began })
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  written = []
  closedAt = undefined
  write = vi.fn()
  const radio: Partial<Bluetooth> = {
    open: async () => {},
    close: async () => {},
    connected: async () => ['L1'],
    disconnect: async () => void (closedAt = now()),
    async write(_device, _service, _entrance, bytes) {
      const text = new TextDecoder().decode(bytes)
      expect(bytes.length).toBeLessThanOrEqual(20)
      await write(text)
      written.push([now(), text])
    },
  }
  window.nativeShell = { plugins: { Bluetooth: radio } }
  storage.set('printSETdeviceId', 'L1')
  storage.set('printSETserviceId', 'S')
  storage.set('printSETwriteId', 'W')
})
afterEach(() => {
  storage.remove('printSETdeviceId', 'printSETserviceId', 'printSETwriteId')
  delete window.nativeShell
  vi.useRealTimers()
})

const bytes = (text: string) => new TextEncoder().encode(text)
async function print(...labels: string[]) {
  const sent = printGoodsLabels('printSET', labels.map(bytes), { every: 3000, linger: 4000 })
  await vi.advanceTimersByTimeAsync(60_000)
  return sent
}
const slow = (seconds: number) => new Promise<void>((resolve) => setTimeout(resolve, seconds * 1000))

test('labels go out three seconds apart in parts of 20 bytes, and a slow one delays what follows', async () => {
  write.mockImplementation((text) => (text.includes('slow') ? slow(4) : undefined))
  expect(await print('a'.repeat(41), 'slow', 'b', 'slow')).toEqual([0, 1, 2, 3])
  expect(written).toEqual([
    [0, 'a'.repeat(20)],
    [0, 'a'.repeat(20)],
    [0, 'a'],
    [7, 'slow'],
    [7, 'b'],
    [14, 'slow'],
  ])
  expect(closedAt).toBe(18)
})

test('a label that the printer refuses half way leaves nothing on the next one', async () => {
  write.mockImplementation((text) => (text.startsWith('x') ? Promise.reject({ errCode: 10_008 }) : undefined))
  expect(await print('a'.repeat(20) + 'x', 'b')).toEqual([1])
  expect(written.map(([, text]) => text)).toEqual(['a'.repeat(20), '\r\nABORT\r\nb'])
})

test('a printer that falls silent ends the job soon, and the labels printed so far are known', async () => {
  write.mockImplementation((text) => (text === 'a' ? undefined : new Promise(() => {})))
  expect(await print('a', 'b', 'c')).toEqual([0])
  expect(write).toHaveBeenCalledTimes(2)
  expect(closedAt).toBeLessThan(15)
})

test('two jobs of labels come out one after the other, and don’t take turns', async () => {
  const jobs = ['ab', 'cd'].map((labels) => printGoodsLabels('printSET', [...labels].map(bytes), { every: 3000 }))
  await vi.advanceTimersByTimeAsync(60_000)
  await Promise.all(jobs)
  expect(written.map(([, text]) => text).join('')).toBe('abcd')
})

test("a customer's receipt goes between two labels, and none is printed twice", async () => {
  const sent = printGoodsLabels('printSET', ['a', 'b', 'c'].map(bytes), { every: 3000 })
  await vi.advanceTimersByTimeAsync(1000)
  void inTurn('Bluetooth', async () => void written.push([now(), 'receipt']))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await sent).toEqual([0, 1, 2])
  expect(written.map(([, text]) => text)).toEqual(['a', 'receipt', 'b', 'c'])
})
