import { pick } from '@/common'
import { call, rowsFrom } from '@/api'
import { batchesOnDevice, insertSql, reportDbError, selectInformation, type Row } from '@/localdb'
import { mayBeUnique, readCode, type CodeRules } from '@/scan'
import { lineOfBarcode } from '@/stocktaking'
import { kept } from '@/store'
import { isOn, knownFields, type Sku } from './lines'
import type { ScanRequest } from './request'

const groupId = () => kept.USER_INFO.get()?.groupId ?? 0

function skuOf(row: Partial<Row<'product'>>): Sku {
  return {
    ...(knownFields(row) as Row<'product'>),
    retailPrice: Number(row.retailPrice) || 0,
    ouIds: String(row.ouIds ?? '')
      .split(',')
      .map(Number),
    uniqueMgt: isOn(row.uniqueMgt),
    lotMgt: isOn(row.lotMgt),
    validityMgt: isOn(row.validityMgt),
    isCombine: isOn(row.isCombine),
    serviceProductEnabled: isOn(row.serviceProductEnabled),
    productionDate: '',
    expirationDate: '',
  }
}

/** Goods that the order lists are known from it, even if nothing was downloaded. */
async function skuOfOrder(barcode: string, { billCode, outOuId }: ScanRequest) {
  const line = await lineOfBarcode(billCode, barcode)
  if (!line) return undefined
  return skuOf({
    ...pick(line, ['skuId', 'skuCode', 'barcode', 'productId', 'productCode', 'productName', 'specName']),
    ...pick(line, ['brandId', 'categoryId', 'retailPrice', 'uniqueMgt', 'lotMgt', 'validityMgt']),
    validDays: Number(line.validDays) || 0,
    ouIds: String(outOuId),
  })
}

/** Looks a code up in what was downloaded, and in the order. Without a SKU it says which barcode it looked for. */
export async function findOnDevice(
  code: string,
  rules: CodeRules,
  request: ScanRequest,
): Promise<{ sku?: Sku; barcode: string }> {
  if (mayBeUnique(code, rules, request.hasUnique) && rules.isUniqueListed) {
    const [piece] = await selectInformation('uniqueRecord', [
      { key: 'productUniqueCode', value: code, collateNocase: true },
      { key: 'groupId', value: groupId() },
    ])
    if (piece) {
      const [row] = await selectInformation('product', { skuId: piece.skuId, groupId: groupId() })
      return { sku: row && { ...skuOf(row), productUniqueCode: piece.productUniqueCode, batchNo: '' }, barcode: code }
    }
  }
  const { barcode, productUniqueCode, batchNo } = readCode(code, rules, request)
  const [row] = await selectInformation('product', [
    { key: 'barcode', value: barcode, collateNocase: true },
    { key: 'groupId', value: groupId() },
  ])
  const sku = row ? skuOf(row) : await skuOfOrder(barcode, request)
  return { sku: sku && { ...sku, productUniqueCode, batchNo }, barcode }
}

/** Keeps what the server has answered for the next count without a network. */
export async function keepOnDevice(sku: Sku, { outOuId, inventoryStatus }: ScanRequest) {
  try {
    await insertSql('product', { ...sku, groupId: groupId() })
    if (!sku.productUniqueCode) return
    const body = {
      productUniqueCode: sku.productUniqueCode,
      ouIds: [outOuId],
      stockIds: [],
      inventoryStatuss: inventoryStatus,
      SkipCount: 0,
      MaxResultCount: 25,
    }
    const codes = rowsFrom<object>(await call.post('basicPort', 'UniqueCodeManager/GetAll', body, { quiet: true }))
    if (codes.length === 1) await insertSql('uniqueRecord', { ...codes[0], groupId: groupId() })
  } catch (err) {
    // The scan counts even if this fails.
    void reportDbError({
      apiKey1: 'offlineScan.keepOnDevice',
      content: '扫码结果写入本地资料失败',
      err,
      context: { skuId: sku.skuId },
    })
  }
}

export const findBatchOnDevice = async (skuId: number, batchNo: string, { billCode }: ScanRequest) =>
  (await batchesOnDevice(skuId, { billCode })).find((batch) => batch.batchNo === batchNo)
