import { call, type Translate } from '@/api'
import { FLOAT_CALC } from '@/common'
import { isSameGoods, sumOf, type RequestLine } from './lines'

type Limited = Pick<RequestLine, 'skuId' | 'screenId'> & Partial<RequestLine>

interface Applied {
  skuId: number
  screenId: number
  skuQty: number
  skuReqQty: number
  qty: number
  reqQty: number
}

/** Adds to each line the shop's limit, and what its other requests contain. */
export async function loadLimits<Line extends Limited>(lines: Line[], shopId: number, reqId: number): Promise<Line[]> {
  if (!lines.length) return lines
  const [limits, appliedRows] = await Promise.all([
    call.post<{ skuId: number; qty: number }[] | null>('basicPort', 'ShopMat/GetShopMatDtlNoPage', {
      ShopId: shopId,
      SkuIds: lines.map(({ skuId }) => skuId),
    }),
    call.post<Applied[] | null>(
      'storeterminal',
      'PostSaleOrder/GetDtlReqQtyLst',
      lines.map(({ skuId, screenId }) => ({ shopId, skuId, reqId, screenId: screenId || 0 })),
    ),
  ])
  return lines.map((line) => {
    const limit = limits?.find(({ skuId }) => Number(skuId) === Number(line.skuId))
    const appliedRow = appliedRows?.find((other) => isSameGoods(other, line))
    return {
      ...line,
      ...(limit && { maxQty: Number(limit.qty), isexclusive: true }),
      ...(appliedRow && {
        applyQty: appliedRow.skuQty,
        newmaxQty: appliedRow.skuReqQty,
        screenapplyQty: appliedRow.qty,
        newscreenapplyQty: appliedRow.reqQty,
      }),
    }
  })
}

/** Goods that were requested above their limit. Type 4 is a motif, all other types are goods. Type 1 has no figures. */
export interface Excess {
  type: number
  productName: string
  info: string
  maxqty?: number
  moreQty?: number
}

/**
 * The least that other requests ask for. The service may also have counted the saved pieces of this one, without saying
 * so. Allowed quantities must never be blocked: the service itself refuses those that are too high.
 */
function ofOthers(applied: number, ownLines: RequestLine[]) {
  const saved = ownLines.reduce((sum, { originQty }) => FLOAT_CALC.add(sum, Number(originQty) || 0), 0)
  return applied < saved ? applied : FLOAT_CALC.subtract(applied, saved)
}

/** All lines of a material count together, including those of other requests. */
export function excessesOf(lines: RequestLine[], t: Translate): Excess[] {
  const presentLines = lines.filter(({ rowStatus }) => rowStatus !== 'del')
  const firstPerSku = presentLines.filter(
    (line, index) => presentLines.findIndex(({ skuId }) => skuId === line.skuId) === index,
  )
  const excessAbove = (
    type: number,
    productName: string,
    info: string,
    requestedQty: number,
    maxqty: number,
  ): Excess[] =>
    requestedQty > maxqty
      ? [{ type, productName, info, maxqty, moreQty: FLOAT_CALC.subtract(requestedQty, maxqty) }]
      : []

  return [
    ...firstPerSku.flatMap(({ skuId, productName, isexclusive, maxQty, applyQty, ZDSQSL }) => {
      const isSame = (line: RequestLine) => line.skuId === skuId
      const requestedQty = sumOf(presentLines.filter(isSame))
      const othersQty = ofOthers(applyQty, lines.filter(isSame))
      const shopExcess = isexclusive
        ? excessAbove(2, productName, t('mostOfShop', '本店限量'), FLOAT_CALC.add(requestedQty, othersQty), maxQty)
        : []
      return shopExcess.length || !ZDSQSL
        ? shopExcess
        : excessAbove(2, productName, t('mostOfRequest', '每单限量'), requestedQty, ZDSQSL)
    }),
    ...presentLines.flatMap((line) => {
      const { screenId, screenName = '', screenMaxQty, reqQty, screenapplyQty } = line
      const totalQty = FLOAT_CALC.add(Number(reqQty), ofOthers(screenapplyQty, [line]))
      return screenId && screenMaxQty
        ? excessAbove(4, screenName, t('mostOfScreen', '画面限量'), totalQty, Number(screenMaxQty))
        : []
    }),
  ]
}
