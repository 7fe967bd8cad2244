import { expect, test } from 'vitest'
import { begun, choose, chosenSku, specGroups } from './skuChoice'
import type { ProductSku } from '@/pos/stock'

const sku = (skuId: number, colour: string, size: string, left = 5): ProductSku => ({
  skuId,
  productId: 1,
  productName: '上衣',
  barcode: String(skuId),
  retailPrice: 100,
  left,
  skuSpecValue_GrandTable: [
    ['C', '颜色', colour],
    ['S', '尺码', size],
  ].map(([specId_SpecCode, specId_SpecName, value]) => ({
    specId_SpecCode,
    specId_SpecName,
    specValueCode: value,
    specValueName: value,
  })),
})
const skus = [sku(1, '白', 'M'), sku(2, '白', 'L', 0), sku(3, '黑', 'XL')]
const marks = (choice: object) =>
  specGroups(skus, choice as never).map(({ values }) =>
    values
      .map(
        ({ name, isSelect, isGone, isMissing }) =>
          `${name}${isSelect ? '*' : ''}${isMissing ? '×' : isGone ? '0' : ''}`,
      )
      .join(' '),
  )

test('tags show which values are available with the other choices', () => {
  expect(marks({})).toEqual(['白 黑', 'M L0 XL'])
  expect(marks({ C: '白' })).toEqual(['白* 黑', 'M L0 XL×'])
})

test('a complete choice means one SKU, and a value that doesn’t fit clears the other choices', () => {
  const white = choose(skus, begun(skus), 'C', '白')
  expect(chosenSku(skus, white)).toBeUndefined()
  expect(chosenSku(skus, choose(skus, white, 'S', 'L'))?.skuId).toBe(2)
  expect(chosenSku(skus, choose(skus, white, 'S', 'XL'))?.skuId).toBe(3)
  expect(chosenSku([skus[2]], begun([skus[2]]))?.skuId).toBe(3)
  expect(chosenSku([{ ...skus[0], skuSpecValue_GrandTable: undefined }], {})?.skuId).toBe(1)
})
