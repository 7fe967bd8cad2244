import type { Bill } from '../engine/kind'
import { specValueBook } from '../masterData/dictionaries'
import { asking } from '../masterData/approvals'
import { saveGoods } from '../masterData/saveGoods'
import { skusOf } from '../masterData/savedGoods'
import type { Fields, Request } from '../service'
import { knownGoods } from './goodsKinds'

const specIds: Record<string, number> = { Color: 1, Size: 2 }

/** Every colour in every size. */
function rowsOf({ world }: Request, { specs, barcode, retailPrice }: Bill) {
  let rows: Fields[][] = [[]]
  for (const { specCode, specValues } of specs as Fields[]) {
    const specId = specIds[specCode]
    const knownValues = specValueBook.rows(world).filter((value) => Number(value.specId) === specId)
    const values = (specValues as Fields[]).map(({ specValueName, specValueCode }) => ({
      specId,
      specValueId: knownValues.find((value) => value.specValueName === specValueName)?.id ?? 0,
      specValueCode,
      specValueName,
    }))
    if (specId && values.length) rows = rows.flatMap((row) => values.map((value) => [...row, value]))
  }
  return rows.map((row, index) => ({ barcode: index ? '' : barcode, retailPrice, skuSpecValue_GrandTable: row }))
}

/**
 * Applies a passed application for goods: the organisation sells those that the chain has, and new ones are added to
 * them.
 */
export function release(bill: Bill, request: Request) {
  const { ouId, productId, productCode, productName, brandId, categoryId, unitId, operationId } = bill
  if (Number(operationId) === 0)
    for (const { ouIds } of skusOf(request.world, productId)) {
      if (!ouIds.includes(Number(ouId))) ouIds.push(Number(ouId))
    }
  else if (!knownGoods(request.world, productCode))
    saveGoods(
      asking(request, {
        ...{ ouId, productCode, productName, brandId, status: 1 },
        categoryId: Number(categoryId) || 1,
        unitId: Number(unitId) || 1,
        productProperty_ChildTable: bill.propertys,
        sku_ChildTable: rowsOf(request, bill),
      }),
    )
}
