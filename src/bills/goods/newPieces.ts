import { call } from '@/api'
import type { RfidRow } from '@/scan'

/** The unique codes of these goods that the bill has already. */
export async function codesOfBill(goods: { skuId: number }[], billCode: string | undefined, billType: number) {
  const skuIds = [...new Set(goods.map((row) => row.skuId))]
  const question = { skuIds, billCode, billType }
  const knownPieces = await call.post<{ uniqueCode: string }[] | null>(
    'inventoryPort',
    'PublicManagement/billDateQuery',
    question,
  )
  return new Set(knownPieces?.map((each) => each.uniqueCode))
}

/** Scanned pieces without those that have these unique codes. */
export const withoutCodes = <R extends { qty: number; productUniqueCode?: string[] }>(rows: R[], codes: Set<string>) =>
  rows
    .map((row) => {
      const { productUniqueCode: all = [] } = row
      const left = all.filter((code) => !codes.has(code))
      return left.length < all.length
        ? { ...row, productUniqueCode: left, qty: row.qty - (all.length - left.length) }
        : row
    })
    .filter((row) => row.qty > 0)

export const tagsIn = (rows: RfidRow[]) => rows.flatMap((row) => row.productUniqueCode)

/** A tag is read many times: pieces that the bill already has don't count again. */
export const newPieces = async (rows: RfidRow[], billCode: string | undefined, billType: number) =>
  withoutCodes(rows, await codesOfBill(rows, billCode, billType)).map((row) => ({
    ...row,
    uniqueCodes: row.productUniqueCode,
  }))
