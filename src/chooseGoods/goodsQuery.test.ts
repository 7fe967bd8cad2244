import { expect, onTestFinished, test, vi } from 'vitest'
import { playBackEnd } from '#test/backEnd'
import { findListed, listingDate } from './goodsQuery'

test.each([
  ['', ''],
  ['3000-12-31T00:00:00', ''],
  ['2026-12-23T20:00:00', ''],
  ['2026-12-24T08:00:00', '2026/12/24'],
])('goods that are on sale from %s show the date "%s"', (saleDate, shown) =>
  expect(listingDate(saleDate, new Date('2026-12-23T10:00:00'))).toBe(shown),
)

test('a menu is shown after 20 seconds without an answer about its sets', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  playBackEnd({
    'SdQrFood/GetConfigClassProductListId': [{ productId: 1 }, { productId: 50 }],
    'Price/GetPosProductPage': { items: [{ productId: 1 }], totalCount: 1 },
    'BasPackage/GetPageForPos': () => new Promise(() => {}),
    'SdSoldout/GetPosSoldoutProductInvQty': [],
  })
  const menu = findListed({ menuClass: 5 }, '', { skip: 0, take: 20, signal: new AbortController().signal })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await menu).toMatchObject({ items: [{ productId: 1 }] })
})
