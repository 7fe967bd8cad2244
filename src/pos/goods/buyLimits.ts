import { serverTime } from '@/common'
import { call, type Translate } from '@/api'
import { sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { organisationNumber } from '../counter/parameters'
import { cart, salesWith, till, type CartLine } from '../sale/sale'
import { isOn } from '../counter/switches'
import { splitCommodityBySku } from '../cart/totals'

interface Limit {
  skuId: number
  isExceeding: boolean
  maxQty: number
  qty: number
  /** The limit that the goods fall under. */
  tacticId?: number
}

/** Notes on each line of the order which limit it falls under. */
function noteLimits(limits: Limit[]) {
  const marked = (line: CartLine): CartLine => {
    const buylimitTacticId = limits.find(({ skuId }) => skuId === line.skuId)?.tacticId ?? 0
    const parts = line.packageProductCollectionList?.map(marked)
    const isSame =
      (line.buylimitTacticId ?? 0) === buylimitTacticId &&
      (parts ?? []).every((part, at) => part === line.packageProductCollectionList![at])
    return isSame ? line : { ...line, buylimitTacticId, ...(parts && { packageProductCollectionList: parts }) }
  }
  const lines = cart().map(marked)
  if (lines.some((line, at) => line !== cart()[at])) changeCart(() => lines)
}

/** Names the goods of which one customer may not buy so many; nothing where all is well. */
export async function buyLimitFault(t: Translate, lines: CartLine[] = cart()): Promise<string | undefined> {
  if (
    !organisationNumber('SD0093') ||
    !isOn('isOpenBuylimitProject') ||
    !salesWith.purchaseLimits.includes(sale.currentSalesType)
  )
    return undefined
  const boughtBySku = new Map<number, { skuId: number; qty: number; skuName: string }>()
  for (const { skuId, qty, skuName, productName } of splitCommodityBySku(lines)) {
    boughtBySku.set(skuId, {
      skuId,
      qty: (boughtBySku.get(skuId)?.qty ?? 0) + qty,
      skuName: String(skuName || productName),
    })
  }
  const { ouId, shopId } = till()
  const memberGradeId = sale.memberDetail?.gradeId ?? 0
  const limits = await call.post<Limit[] | null>('retailPort', 'SdProductBuylimitTactic/JudgeProductWhetherExce', {
    billDate: serverTime().toISOString(),
    ouId,
    shopId,
    memberGradeId,
    skuLst: [...boughtBySku.values()],
  })
  const exceededLimits = (limits ?? []).filter((limit) => limit.isExceeding)
  if (!exceededLimits.length) {
    if (lines === cart()) noteLimits(limits ?? [])
    return undefined
  }
  const limitTexts = exceededLimits.map(({ skuId, maxQty, qty }) =>
    t(
      'AvailableQtyAndQtyThisOrder',
      '{0}可购数量为{1}本单购买数量{2},',
      boughtBySku.get(skuId)?.skuName ?? '',
      maxQty,
      qty,
    ),
  )
  return t('CommodityRestrictionParameters', '商品启用限购参数') + limitTexts.join('')
}
