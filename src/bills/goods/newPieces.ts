import { call } from '@/api'
import { withLoading } from '@/platform'
import type { RfidRow } from '@/scan'

/** The unique codes of these goods that the bill has already. */
export async function codesOfBill(goods: { skuId: number }[], billCode: string | undefined, billType: number) {
  const skuIds = [...new Set(goods.map((row) => row.skuId))]
  // Nothing can be tapped meanwhile, or the RFID page would give the same rows again.
  const known = await withLoading('加载中', () =>
    call.post<{ uniqueCode: string }[]>('inventoryPort', 'PublicManagement/billDateQuery', {
      skuIds,
      billCode,
      billType,
    }),
  )
  return new Set(known.map((each) => each.uniqueCode))
}

/** A tag is read again and again: what the bill has already counts no second time. */
export async function newPieces(rows: RfidRow[], billCode: string | undefined, billType: number) {
  const onBill = await codesOfBill(rows, billCode, billType)
  return rows
    .map((row) => {
      const uniqueCodes = row.productUniqueCode.filter((code) => !onBill.has(code))
      return { ...row, uniqueCodes, qty: row.qty - (row.productUniqueCode.length - uniqueCodes.length) }
    })
    .filter((row) => row.qty > 0)
}
