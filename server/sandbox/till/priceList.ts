import { fitting, like, pageOf } from '../engine/list'
import { grades } from '../memberSystem/people'
import type { Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'
import { tillGoods } from './goods'

/** The price list's value for a missing price. */
const noPrice = -1

/** The shop that has no prices yet for the newest goods. */
const unpriced = { shopId: 12, productId: 1011 }

function priceRow(sku: Sku, input: Fields, sizes: string[]) {
  const { productId, productCode, productName, skuId, barcode, retailPrice, colorName, sizeName, brandName } = sku
  const { npBillNo, npPrice } = tillGoods(sku)
  const grade = grades.find(({ gradeCode }) => gradeCode === input.memberGradeCode)
  const hasPrice = Number(input.shopId) !== unpriced.shopId || productId !== unpriced.productId
  const seasonName = sku.basProductPropertyRpcDtos.find(
    (property) => property.propertyId_PropertyName === '季节',
  )?.propertyValueName
  return {
    productId,
    productCode,
    productName,
    skuId,
    barcode,
    brandName,
    retailPrice: hasPrice ? retailPrice : noPrice,
    npPrice: hasPrice && npBillNo ? npPrice : noPrice,
    vipPrice: hasPrice && grade ? Math.round(retailPrice * grade.discount * 10) / 10 : noPrice,
    minSize: sizes[0] ?? '',
    maxSize: sizes.at(-1) ?? '',
    printNum: 1,
    propertys: [{ propertyId_PropertyCode: 'Season', propertyValueName: seasonName }],
    specValues: [
      { specId_SpecCode: 'Color', specValueName: colorName },
      { specId_SpecCode: 'Size', specValueName: sizeName },
    ],
  }
}

function findSkus(world: World, input: Fields) {
  const { skus, withCode } = catalogue(world)
  const codes: string[] = input.barcodes ?? []
  const matchingSkus = codes.length
    ? [...new Set(codes.flatMap((code) => withCode(code) ?? []))]
    : fitting(skus, input, { productCode: like('productCode') })
  return matchingSkus.filter((sku) => sku.status)
}

const colourOf = ({ productId, colorName }: Sku) => `${productId} ${colorName}`
const sizesOf = (world: World, sku: Sku) =>
  [
    ...new Set(
      catalogue(world)
        .skus.filter((other) => colourOf(other) === colourOf(sku))
        .map(({ sizeName }) => sizeName),
    ),
  ].filter(Boolean)

/** Prices in a shop, a row for each colour and size. */
export const skuPrices = (world: World, input: Fields) =>
  pageOf(findSkus(world, input), input, (sku) => priceRow(sku, input, sizesOf(world, sku)))

/** Prices in a shop, a row for each colour. */
export const colourPrices = (world: World, input: Fields) =>
  pageOf([...new Map(findSkus(world, input).map((sku) => [colourOf(sku), sku])).values()], input, (sku) => {
    const { specValues, ...row } = priceRow(sku, input, sizesOf(world, sku))
    return { ...row, specValues: specValues.slice(0, 1) }
  })
