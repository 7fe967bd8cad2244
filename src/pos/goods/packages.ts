import type { Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import { collectionData } from '../cart/cart'
import type { ProductSku } from '../stock/listedGoods'
import { isLimitedToAgreedGoods } from '../cart/groupTerms'
import { roundLineAmount } from '../cart/price'
import { isNextReturned } from '../returns/manualReturn'
import type { CartLine } from '../sale/sale'
import { addChosenGoods, whileEntering } from './addGoods'
import { claim } from './claimStock'
import { findGoods, type FoundGoods } from './findGoods'
import { newLine } from '../cart/newLine'

/** A product that a group of a package offers. */
export interface OfferedProduct {
  productId: number
  productName: string
  pictureUrl: string
  /** What this choice adds to the package's price. */
  markup?: number
  /** How many times it was chosen. */
  qty: number
  isSoldout: boolean
  invQtySoldout: number
  packagePGroupId: number
}

/** A colour and size that was chosen for a group. */
export interface PackagePart extends ProductSku {
  seq: number
  packagePGroupId: number
  markup: number
  productProperty: string
}

export interface PackageGroup {
  id: number
  pgroupName?: string
  /** How many products to choose in this group. Without it any number, but at least one. */
  limitQty?: number
  productLst: OfferedProduct[]
  selectProductLst: PackagePart[]
}

export interface ProductPackage {
  id: number
  packageCode: string
  packageName: string
  price: number
  packageUrl?: string
  pgroupLst: PackageGroup[]
}

/** The package's price with the markups of what was chosen. */
export const totalPrice = ({ price, pgroupLst }: Pick<ProductPackage, 'price' | 'pgroupLst'>) =>
  roundLineAmount(
    pgroupLst.flatMap((group) => group.selectProductLst).reduce((sum, { markup }) => add(sum, markup || 0), price),
  )

const withCounts = (group: PackageGroup, selectProductLst: PackagePart[]): PackageGroup => ({
  ...group,
  selectProductLst,
  productLst: group.productLst.map((product) => ({
    ...product,
    qty: selectProductLst.filter(({ productId }) => productId === product.productId).length,
  })),
})

/** Adds a choice, or replaces the earlier one with this `seq`: by another colour and size, or by another product. */
export function handleSpecConfirm(
  groups: PackageGroup[],
  part: Omit<PackagePart, 'seq'>,
  seq?: number,
): PackageGroup[] {
  const newSeq = Math.max(0, ...groups.flatMap((group) => group.selectProductLst.map((chosen) => chosen.seq))) + 1
  return groups.map((group) => {
    if (group.id !== part.packagePGroupId) return group
    const chosenParts =
      seq === undefined
        ? [...group.selectProductLst, { ...part, seq: newSeq }]
        : group.selectProductLst.map((other) => (other.seq === seq ? { ...part, seq } : other))
    return withCounts(group, chosenParts)
  })
}

export const withoutPart = (groups: PackageGroup[], seq: number) =>
  groups.map((group) =>
    withCounts(
      group,
      group.selectProductLst.filter((part) => part.seq !== seq),
    ),
  )

/** The group that still needs a choice. */
export const unfilledGroup = (groups: PackageGroup[]) =>
  groups.find(({ selectProductLst, limitQty }) => selectProductLst.length < (limitQty || 1))

const packageFault = (t: Translate) =>
  isLimitedToAgreedGoods()
    ? t('DetailsCannotBeUsed', '团购明细约束不能使用此功能')
    : isNextReturned()
      ? t('packagesComeBackInParts', '退套餐请用“退换货”；逐件退请改低价格')
      : undefined

/** Puts one package into the cart: its parts are looked up as scanned goods are. It is one line, and counts by its parts. */
export const addPackage = (pack: ProductPackage, t: Translate) =>
  addChosenGoods(t, () =>
    whileEntering(t, async () => {
      const fault = packageFault(t)
      if (fault) return { refusal: fault }
      const parts = pack.pgroupLst.flatMap((group) => group.selectProductLst)
      const foundBySku = new Map<number, FoundGoods>()
      for (const [skuId, answer] of await Promise.all(
        [...new Map(parts.map((part) => [part.skuId, part]))].map(
          async ([id, part]) => [id, await findGoods(part, t)] as const,
        ),
      )) {
        if ('refusal' in answer)
          return { refusal: `${parts.find((part) => part.skuId === skuId)!.productName}：${answer.refusal}` }
        foundBySku.set(skuId, answer)
      }
      const lines: CartLine[] = []
      let warning: string | undefined
      for (const [skuId, answer] of foundBySku) {
        const skuParts = parts.filter((part) => part.skuId === skuId)
        const claimed = claim(answer, skuParts.length, t)
        if ('refusal' in claimed) return { refusal: `${answer.goods.productName}：${claimed.refusal}` }
        if (claimed.isShort) warning = t('PayAttentionSalesExceedingAvailability', '请注意，销售数量大于可用库存')
        const pieces = claimed.shares.flatMap(({ qty, ...piece }) => Array.from({ length: qty }, () => piece))
        skuParts.forEach(({ productProperty, packagePGroupId }, at) =>
          lines.push({
            ...newLine(answer.goods),
            productProperty,
            packagePGroupId,
            packageName: pack.packageName,
            ...pieces[at],
          }),
        )
      }
      const { skuSpecValue: _spec, ...lineFields } = newLine({
        productId: 0,
        skuId: 0,
        productName: pack.packageName,
        productCode: pack.packageCode,
        retailPrice: totalPrice(pack),
        img: pack.packageUrl,
      })
      return {
        line: collectionData({
          ...lineFields,
          skuSpecValue: '',
          packageId: pack.id,
          packageName: pack.packageName,
          packageProductCollectionList: lines,
        }),
        warning,
      }
    }),
  )
