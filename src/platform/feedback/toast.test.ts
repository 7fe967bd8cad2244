import { afterEach, expect, test, vi } from 'vitest'
import { shownToast, toast } from './toast'

afterEach(() => void vi.useRealTimers())

test.each([
  ['Chinese', '去掉的商品不会留在挂单，也不会再收款。删错：清空商品再取单；分开付：整单分笔收款', 5],
  ['English', 'Once this sale is paid, nobody pays for what you removed. Mistake: clear items, then recall.', 4],
])('a long message in %s stays until it has been read, and no longer', (_language, text, seconds) => {
  vi.useFakeTimers()
  toast(text)
  vi.advanceTimersByTime(seconds * 1000)
  expect(shownToast.now?.text).toBe(text)
  vi.advanceTimersByTime(3000)
  expect(shownToast.now).toBeUndefined()
})
