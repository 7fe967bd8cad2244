import { expect, test } from 'vitest'
import { pricesFor, type PriceRule } from './permissions'

const strict: PriceRule = { seenBy: 'granted', masks: { Price: '***' } }

test.each<[PriceRule | undefined, granted: unknown, missing: unknown, refused: unknown]>([
  [strict, 8, '***', '***'],
  [{ seenBy: 'granted' }, 8, '**', '**'],
  [{ seenBy: 'notRefused' }, 8, 8, '**'],
  [undefined, 8, 8, 8],
])('by the rule %o a price shows as %s when granted, %s when nothing is said, %s when refused', (rule, ...shown) => {
  const answers = [true, undefined, false].map((right) =>
    pricesFor({ can: () => right === true, isHidden: () => right === false }, rule).priceOrMask('Price', 8),
  )
  expect(answers).toEqual(shown)
})
