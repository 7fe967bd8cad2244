import type { GoodsSku } from '@/bills/lines'
import { safeJsonParse } from '@/common'
import { selectInformation, selectSQL, type Row } from '@/localdb'
import { kept } from '@/store'
import type { Product } from './goods'

const groupId = () => kept.USER_INFO.get()?.groupId ?? 0

/** Downloaded goods by name, code or barcode. The table holds a row for each SKU. */
export async function productsOnDevice(text: string, ous: number[], skip: number, take: number) {
  // Makes sure that the table is there.
  await selectInformation('product', { groupId: groupId() }, { MaxResultCount: 1 })
  const like = `%${text.replace(/[\\%_]/g, '\\$&')}%`
  const textCondition = ['productName', 'productCode', 'barcode']
    .map((name) => `${name} LIKE ? ESCAPE '\\'`)
    .join(' OR ')
  const ouConditions = ous.map(() => `',' || ouIds || ',' LIKE ?`)
  const where = ['groupId = ?', `(${textCondition})`, ...ouConditions].join(' AND ')
  const values = [String(groupId()), like, like, like, ...ous.map((id) => `%,${id},%`)]
  const [items, [{ totalCount }]] = await Promise.all([
    selectSQL({
      sql: `SELECT productId AS id, productCode, productName, brandId FROM product WHERE ${where} GROUP BY productId ORDER BY productCode LIMIT ? OFFSET ?`,
      values: [...values, String(take), String(skip)],
    }),
    selectSQL({ sql: `SELECT count(DISTINCT productId) AS totalCount FROM product WHERE ${where}`, values }),
  ])
  return { items: items as unknown as Product[], totalCount: Number(totalCount) }
}

const isOn = (flag: string) => safeJsonParse<unknown>(flag, false) === true

function skuOf(row: Row<'product'>): GoodsSku {
  const { skuId, skuCode, barcode, productId, productCode, productName, specName, brandId, categoryId, retailPrice } =
    row
  return {
    skuId,
    skuCode,
    barcode,
    productId,
    productCode,
    productName,
    specName,
    brandId,
    categoryId,
    qty: 0,
    retailPrice: Number(retailPrice) || 0,
    uniqueMgt: isOn(row.uniqueMgt),
    lotMgt: isOn(row.lotMgt),
    isCombine: isOn(row.isCombine),
    serviceProductEnabled: isOn(row.serviceProductEnabled),
  }
}

export const skusOnDevice = async (productId: number) =>
  (await selectInformation('product', { groupId: groupId(), productId })).map(skuOf)

/** The pieces of a product that are counted already, by SKU. */
export async function countedOnDevice(billCode: string, locationCode: string, productId: number) {
  const countedBySku = new Map<number, number>()
  for (const { skuId, firstQty } of await selectInformation('stocktakingDetail', {
    billCode,
    locationCode,
    productId,
  })) {
    countedBySku.set(skuId, (countedBySku.get(skuId) ?? 0) + Number(firstQty || 0))
  }
  return countedBySku
}
