import { expect, test } from 'vitest'
import { calcGlobalProgress, calcStocktakingProgress } from './downloadTaskHelpers'

const kinds = (...counts: [number, number | null][]) =>
  Object.fromEntries(counts.map(([currentCount, totalCount], index) => [index, { currentCount, totalCount }]))

test.each([
  ['nothing to do', kinds(), '0.0%'],
  ['one size not yet known', kinds([5, 10], [0, null]), '0.0%'],
  ['two kinds', kinds([5, 10], [10, 10]), '75.0%'],
  ['an empty kind', kinds([0, 0]), '100.0%'],
  ['more than announced', kinds([11, 10]), '100.0%'],
])('download progress over all kinds: %s', (_case, progress, text) => expect(calcGlobalProgress(progress)).toBe(text))

test.each([
  [0, 0, '0.0%'],
  [1, 3, '33.3%'],
  [3, 3, '100.0%'],
])('download progress of an order with %i of %i lines', (done, total, text) =>
  expect(calcStocktakingProgress(done, total)).toBe(text),
)
