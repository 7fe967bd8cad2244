import { expect, test } from 'vitest'
import { listingDate } from './goodsQuery'

test.each([
  ['', ''],
  ['3000-12-31T00:00:00', ''],
  ['2026-12-23T20:00:00', ''],
  ['2026-12-24T08:00:00', '2026/12/24'],
])('goods that are on sale from %s show the date "%s"', (saleDate, shown) =>
  expect(listingDate(saleDate, new Date('2026-12-23T10:00:00'))).toBe(shown),
)
