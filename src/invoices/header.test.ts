import { expect, test } from 'vitest'
import { invoiceKind } from './header'

test.each([
  [1, undefined, 26, 28],
  [4, 1, 10, 8],
  [5, 2, 82, 81],
  [4, undefined, 82, 81],
  [6, undefined, 2, 1],
  [10, undefined, 113, 112],
  [7, undefined, 1, 2],
])(
  'invoice platform %i (nature %s) has code %i for ordinary invoices, and %i for special ones',
  (objectPlatform, invoiceNature, ordinary, special) => {
    expect([1, 2].map((invoiceType) => invoiceKind({ invoiceType, objectPlatform, invoiceNature }))).toEqual([
      ordinary,
      special,
    ])
  },
)
