import type { Text } from '@/api'
import { isShared, type CodeRules } from '@/scan'
import { sameText, type Sku, type Unit } from './lines'
import { Refusal } from './refusal'
import type { ScanRequest } from './request'

/** Tells whether the code is that of one piece, which counts as it is spelled on the lists, not as the scanner types it. */
export function unitOf(code: string, sku: Sku, { hasUnique }: Pick<ScanRequest, 'hasUnique'>): Unit {
  const isUnique = !isShared(code, sku) && !sku.batchNo && !!sku.productUniqueCode && hasUnique
  return { code: isUnique && sameText(code, sku.productUniqueCode) ? sku.productUniqueCode! : code, sku, isUnique }
}

const differs = (wanted: unknown, found: unknown) => !!wanted && Number(wanted) !== Number(found)

const outsideText = ({ notInIdsMessage }: ScanRequest): Text =>
  notInIdsMessage ? ['', notInIdsMessage] : ['notInIds', '商品不在可录范围内']

/** Refuses goods that this bill can't have at all. */
export function checkGoods(
  { code, sku, isUnique }: Unit,
  request: ScanRequest,
  { uniqueMode }: Pick<CodeRules, 'uniqueMode'>,
) {
  const { ids, isLocalDatabase, outOuId, brandCheckId, brandId, categoryId, hasUnique, uniqueByMode } = request
  if (ids.length && !ids.map(Number).includes(Number(sku.productId))) throw new Refusal(...outsideText(request))
  if (request.isCombinedProduct && sku.isCombine)
    throw new Refusal('combinedByParts', '组合商品不能录入，请扫描其中的单品')
  if (request.isServiceProduct && sku.serviceProductEnabled)
    throw new Refusal('serviceHasNoStock', '服务类商品没有库存，不能录入')
  if (isLocalDatabase && outOuId && !sku.ouIds?.includes(Number(outOuId))) {
    throw new Refusal('OfflineScanLang1', '条码或唯一码: {0}不属于当前业务组织', code)
  }
  if (differs(brandCheckId, sku.brandId) || (isLocalDatabase && differs(brandId, sku.brandId))) {
    throw new Refusal('OfflineScanLang2', '条码或唯一码: {0}商品品牌不匹配', code)
  }
  if (isLocalDatabase && differs(categoryId, sku.categoryId))
    throw new Refusal('OfflineScanLang3', '条码或唯一码: {0}商品类目不匹配', code)
  const wantsUnique = uniqueByMode ? uniqueMode === 'whole' : !!uniqueMode
  if (hasUnique && wantsUnique && sku.uniqueMgt && !isUnique) {
    throw new Refusal('tabrkthRecheckDesc6', '启用唯一码的商品只能扫描唯一码')
  }
}
