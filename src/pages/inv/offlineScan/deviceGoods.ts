/*
 * Finds scanned goods in the local database and stores server answers there for later counts. A
 * code is first tried as a unique code, where the rules allow it, and otherwise read into barcode,
 * unique code and batch number. Product and unique code rows are written and looked up under the
 * current user's group, so a change of group hides the earlier ones.
 */
import { call } from '@/api'
import { insertSql, reportDbError, selectInformation, type Row } from '@/localdb'
import { storage } from '@/platform'
import { mayBeUnique, readCode, type CodeRules } from './codeRules'
import { isOn, knownFields, type Sku } from './lines'
import type { ScanRequest } from './request'

const groupId = () => storage.get('USER_INFO')?.groupId ?? 0

/**
 * Turns a database row into a SKU: the flags become booleans, an unreadable price becomes 0, and
 * ouIds is split from text, so "3,7" gives [3, 7].
 */
function skuOf(row: Row<'product'>): Sku {
  return {
    ...(knownFields(row) as Row<'product'>),
    retailPrice: Number(row.retailPrice) || 0,
    ouIds: String(row.ouIds ?? '').split(',').map(Number),
    uniqueMgt: isOn(row.uniqueMgt),
    lotMgt: isOn(row.lotMgt),
    validityMgt: isOn(row.validityMgt),
    isCombine: isOn(row.isCombine),
    serviceProductEnabled: isOn(row.serviceProductEnabled),
    productionDate: '',
    expirationDate: '',
  }
}

/** Looks a code up in what was downloaded. Without a SKU it says which barcode it looked for. */
export async function findOnDevice(code: string, rules: CodeRules, request: ScanRequest): Promise<{ sku?: Sku; barcode: string }> {
  if (mayBeUnique(code, rules, request.hasUnique) && rules.isUniqueListed) {
    const [piece] = await selectInformation('uniqueRecord', [
      { key: 'productUniqueCode', value: code, collateNocase: true },
      { key: 'groupId', value: groupId() },
    ])
    // A known unique code settles the search. If its product is not on the device, sku is
    // undefined and the barcode step below is not tried.
    if (piece) {
      const [row] = await selectInformation('product', { skuId: piece.skuId, groupId: groupId() })
      return { sku: row && { ...skuOf(row), productUniqueCode: piece.productUniqueCode, batchNo: '' }, barcode: code }
    }
  }
  // Here the barcode looked for may differ from the scanned code, which is why it is returned as
  // well.
  const { barcode, productUniqueCode, batchNo } = readCode(code, rules, request)
  const [row] = await selectInformation('product', [
    { key: 'barcode', value: barcode, collateNocase: true },
    { key: 'groupId', value: groupId() },
  ])
  return { sku: row && { ...skuOf(row), productUniqueCode, batchNo }, barcode }
}

/** Keeps what the server has answered for the next count without a network. */
export async function keepOnDevice(sku: Sku, { outOuId, inventoryStatus }: ScanRequest) {
  try {
    // The product is stored before the unique code is asked for, so a failed call still leaves it
    // on the device.
    await insertSql('product', { ...sku, groupId: groupId() })
    if (!sku.productUniqueCode) return
    const { items } = await call.post<{ items: object[] }>(
      'basicPort',
      'UniqueCodeManager/GetAll',
      {
        productUniqueCode: sku.productUniqueCode, ouIds: [outOuId], stockIds: [], inventoryStatuss: inventoryStatus,
        SkipCount: 0, MaxResultCount: 25,
      },
      { quiet: true },
    )
    // Only a single match is kept; with none or several, no unique record is written.
    if (items.length === 1) await insertSql('uniqueRecord', { ...items[0], groupId: groupId() })
  } catch (err) {
    // The scan counts all the same.
    void reportDbError({ apiKey1: 'offlineScan.keepOnDevice', content: '扫码结果写入本地资料失败', err, context: { skuId: sku.skuId } })
  }
}

export async function findBatchOnDevice(skuId: number, batchNo: string) {
  const [batch] = await selectInformation('batchRecord', { skuId, batchNo })
  return batch as Row<'batchRecord'> | undefined
}
