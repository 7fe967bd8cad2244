import { call } from '@/api'
import { isRefusal } from '@/changes'
import { createOrOpenTable, selectSQL } from '@/localdb'
import { scanPatience } from '@/scan'
import { kept } from '@/store'

/** The goods behind a unique code. */
export interface TaggedSku {
  skuId: number
  skuCode: string
  barcode: string
  productId: number
  productCode: string
  productName: string
  specName: string
  brandId: number
  categoryId: number
  retailPrice: number | string
  batchNo?: string
  validDays?: number
}

/** The number of codes in one look-up, and of simultaneous requests to the server. */
const lookUp = 200
const atOnce = 6

function* slices<T>(list: T[], size: number) {
  for (let start = 0; start < list.length; start += size) yield list.slice(start, start + size)
}

async function findOnDevice(codes: string[], skusByCode: Map<string, TaggedSku>) {
  const groupId = kept.USER_INFO.get()?.groupId ?? 0
  await createOrOpenTable('uniqueRecord')
  await createOrOpenTable('product')
  for (const someCodes of slices(codes, lookUp)) {
    const rows = await selectSQL({
      sql: `SELECT u.productUniqueCode AS code, p.* FROM uniqueRecord u
        JOIN product p ON p.groupId = u.groupId AND p.skuId = u.skuId
        WHERE u.groupId = ? AND u.productUniqueCode IN (${someCodes.map(() => '?').join(',')})`,
      values: [String(groupId), ...someCodes],
    })
    for (const { code, ...sku } of rows) skusByCode.set(String(code), { ...(sku as unknown as TaggedSku), batchNo: '' })
  }
}

/** Nothing when the server doesn't know the code; fails without an answer. */
async function askServer(skuCode: string) {
  const ouId = kept.ouId.get()
  const question = { skuCode, qty: 1, remark: '', outOuId: ouId, inOuId: ouId, saleModeIds: [], propertyIds: [] }
  try {
    return await call.post<TaggedSku | null>('basicPort', 'SkuManagement/ScanCode', question, {
      quiet: true,
      timeout: scanPatience,
    })
  } catch (error) {
    if (isRefusal(error)) return undefined
    throw error
  }
}

/**
 * Finds the goods of unique codes, first on the device, then at the server. `unanswered` are the codes for which the
 * server gave no answer.
 */
export async function findSkus(codes: string[]) {
  const skusByCode = new Map<string, TaggedSku>()
  const unanswered: string[] = []
  // A device without a database still has the server.
  await findOnDevice(codes, skusByCode).catch((error) => console.error('RFID', error))
  const missingCodes = codes.filter((code) => !skusByCode.has(code))
  async function ask(code: string) {
    try {
      const sku = await askServer(code)
      if (sku?.skuId) skusByCode.set(code, sku)
      return true
    } catch (error) {
      console.error('RFID', error)
      unanswered.push(code)
      return false
    }
  }
  for (const someCodes of slices(missingCodes, atOnce)) {
    if ((await Promise.all(someCodes.map(ask))).some(Boolean)) continue
    // Without a connection the others would only wait in vain.
    unanswered.push(...missingCodes.slice(missingCodes.indexOf(someCodes[someCodes.length - 1]) + 1))
    break
  }
  return { found: skusByCode, unanswered }
}
