import { retailPriceHandler } from '@/bills/goods'
import { getOrgTaxPrice } from '@/bills/header'
import type { SkuFields } from '@/bills/lines'
import { dialogs, toast } from '@/platform'
import { rowsFrom, type Translate } from '@/api'
import type { SalePrice } from './assumed'
import type { SaleKind } from './kinds'
import { GET_FACTOR, GET_TAX_RATE, GET_UNIT } from './masterData'
import { pricedLine, type Priced } from './prices'
import type { SaleLine } from './saleLine'

type Row = SkuFields & { qty: number; uniqueCodes?: string[] }

const retail = 12

async function price(kind: SaleKind, bill: Priced, rows: Row[], t: Translate) {
  const { header } = bill
  const customerId = Number(header.customerId)
  const skus = rows.map(({ skuId }) => ({ id: skuId, isUnitEnabled: false }))
  const priceHeader = {
    ...header,
    customerId,
    currencyId: header.currencyId ?? '',
    taxComputationModeId: header.taxComputationModeId ?? '',
  }
  const salePrices = rowsFrom((await getOrgTaxPrice(skus, priceHeader)) as unknown as SalePrice[] | null)
  const pricesBySku = new Map(
    salePrices.map((row) => [row.skuId, Number(header.priceModeId) === retail ? row.retailPrice : row.wholePrice]),
  )
  const namesOf = (fits: (price?: number) => boolean) =>
    [...new Set(rows.filter(({ skuId }) => fits(pricesBySku.get(skuId))).map(({ productName }) => productName))].join(
      '、',
    )
  const unpriced = namesOf((found) => String(found ?? '') === '')
  if (unpriced) return void toast(t('goodsWithoutPrice', '{0} 没有设置价格，不能录入', unpriced))
  // Goods at 0 are a gift, or nobody has typed their price yet.
  const freeGoodsNames = namesOf((found) => !Number(found))
  const gift = {
    content: t('goodsForNothing', '{0} 的价格为 0，仍要录入？', freeGoodsNames),
    confirmText: t('addForNothing', '按 0 元录入'),
  }
  if (freeGoodsNames && !(await dialogs.confirm(gift))) return undefined
  return Promise.all(
    rows.map(async (row) => {
      const [{ unitId, unitName, factor: productFactor }, taxRate] = await Promise.all([
        GET_UNIT(row.productId),
        GET_TAX_RATE({ productId: row.productId, customerId }),
      ])
      const factor = productFactor || (await GET_FACTOR(unitId))
      const line = {
        ...row,
        id: 0,
        batchNo: row.batchNo ?? '',
        validDay: row.expirationDate,
        unitId,
        unitName,
        factor,
        taxRate,
        deliveryDate: header.deliveryDate,
        remark: '',
      } as SaleLine & { taxRate: number }
      if (kind.qtyKey !== 'qty') delete line.qty
      return pricedLine(kind, bill, line, pricesBySku.get(row.skuId)!, row.qty)
    }),
  )
}

/** Makes lines of goods that were typed or scanned: their unit, tax and price come from the chain. Nothing when one can't be sold, and the user has seen why. */
export async function newDtlHandler(
  kind: SaleKind,
  bill: Priced,
  rows: Row[],
  t: Translate,
): Promise<SaleLine[] | undefined> {
  if (!rows.length) return []
  const lines = await price(kind, bill, rows, t)
  if (lines) await retailPriceHandler(bill.header.saleOuId, lines)
  return lines
}
