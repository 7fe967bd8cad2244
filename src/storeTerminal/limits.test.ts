import { expect, test } from 'vitest'
import { excessesOf } from './limits'
import type { RequestLine } from './lines'

const t = (_key: string, text: string) => text
const poster = (reqQty: number, more: Partial<RequestLine> = {}) =>
  ({
    skuId: 1,
    productName: '海报',
    reqQty,
    isexclusive: true,
    maxQty: 5,
    applyQty: 0,
    ZDSQSL: 0,
    screenapplyQty: 0,
    ...more,
  }) as RequestLine
const motif = (reqQty: number, screenId: number, more: Partial<RequestLine> = {}) =>
  poster(reqQty, { screenId, screenName: `画面${screenId}`, ...more })

test.each([
  ['as many as allowed', [poster(5)], []],
  ['three too many', [poster(8)], [['海报', 5, 3]]],
  ['with what other requests have asked for', [poster(3, { applyQty: 4 })], [['海报', 5, 2]]],
  ['all motifs of a material together', [motif(3, 41), motif(4, 42)], [['海报', 5, 2]]],
  ['a line that is deleted no longer counts', [motif(3, 41), motif(4, 42, { rowStatus: 'del' })], []],
  ['a motif has a limit of its own', [motif(2, 41, { screenMaxQty: 4, screenapplyQty: 3 })], [['画面41', 4, 1]]],
  [
    'a motif beside another that is saved, and counts as applied for',
    [motif(4, 42, { applyQty: 3, maxQty: 8 }), motif(3, 41, { originQty: 3 })],
    [],
  ],
  ['nothing settled, nothing limited', [poster(99, { isexclusive: false, maxQty: 0 })], []],
  ['what one request may ask for', [poster(3, { isexclusive: false, ZDSQSL: 2, applyQty: 9 })], [['海报', 2, 1]]],
])('the limits of a material request: %s', (_case, lines, expected) => {
  expect(excessesOf(lines, t).map(({ productName, maxqty, moreQty }) => [productName, maxqty, moreQty])).toEqual(
    expected,
  )
})
