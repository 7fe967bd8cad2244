import { call } from '@/api'
import { allLines, type BillLine } from '@/bills/lines'
import { FLOAT_CALC, moneyText, ownCurrencySign, priceText } from '@/common'

interface PropertyValue {
  propertyId_PropertyCode: string
  propertyValueName?: string
  propertyValueCode?: string | number
}

/** A line of a request: one kind of goods, or one motif of a printed material. */
export interface RequestLine extends BillLine {
  shopId?: number
  reqQty: number | ''
  payPrice: number
  payamount: number
  unitId?: number
  unitName?: string
  /** The properties of the goods as a text. */
  GGMS: string
  /** Pieces in the shop's other requests: of the goods, and with this motif. */
  applyQty: number
  newmaxQty: number
  screenapplyQty: number
  newscreenapplyQty: number
  /** The shop's limit, if there is one. */
  maxQty: number
  isexclusive: boolean
  /** The most for one request, and for one motif; 0 means no limit. */
  ZDSQSL: number
  screenMaxQty?: number
  propertyLst?: PropertyValue[] | null
}

/** A material has one line for each motif. */
export const isSameGoods = (
  one: Pick<RequestLine, 'skuId' | 'screenId'>,
  other: Pick<RequestLine, 'skuId' | 'screenId'>,
) => Number(one.skuId) === Number(other.skuId) && Number(one.screenId || 0) === Number(other.screenId || 0)

/** Lines of a request, found goods and the materials of shops have different names for their properties. */
type Described = Partial<
  Record<'propertyLst' | 'basProductPropertyRpcDtos' | 'productPropertys', PropertyValue[] | null>
>
/** When there are several, the last one counts. */
export const propertyOf = (row: Described, code: string) =>
  [row.propertyLst, row.basProductPropertyRpcDtos, row.productPropertys]
    .flatMap((values) => values ?? [])
    .findLast((value) => value.propertyId_PropertyCode === code)

const unlimited = { applyQty: 0, newmaxQty: 0, screenapplyQty: 0, newscreenapplyQty: 0, maxQty: 0, isexclusive: false }

/** Goods in a service's list, with the properties that requests use. */
export function described<Row extends Described>(row: Row) {
  return {
    ...unlimited,
    ...row,
    GGMS: propertyOf(row, 'GGMS')?.propertyValueName ?? '',
    ZDSQSL: Number(propertyOf(row, 'ZDSQSL')?.propertyValueCode) || 0,
  }
}

/** All lines of a request, loaded ten at a time: goods that belong together may be on several pages. */
export async function requestLines(service: string, propMatReqId: number): Promise<RequestLine[]> {
  const { items: lines } = await allLines(async (SkipCount) => {
    const { items, totalCount } = await call.post<{ items: RequestLine[] | null; totalCount: number }>(
      'storeterminal',
      `${service}/GetReqDtl`,
      {
        propMatReqId,
        productCode: '',
        sorting: '',
        SkipCount,
        MaxResultCount: 10,
      },
    )
    return { items: items ?? [], totalCount }
  })
  return lines.map((line) => ({ ...described(line), originQty: Number(line.reqQty) }))
}

export const withQty = <Line extends Pick<RequestLine, 'reqQty' | 'payPrice' | 'payamount'>>(
  line: Line,
  reqQty: number,
): Line => Object.assign(line, { reqQty, payamount: FLOAT_CALC.multiply(reqQty, Number(line.payPrice) || 0) })
export const sumOf = (lines: Pick<RequestLine, 'reqQty'>[]) =>
  lines.reduce((sum, { reqQty }) => FLOAT_CALC.add(sum, Number(reqQty) || 0), 0)

/** The price of one unit, such as a piece or a box, with all its decimals, because a label may cost less than a cent. */
export const unitPriceText = (price: number | undefined) =>
  moneyText(price, ownCurrencySign(), priceText(price).split('.')[1].length)

/** Leaves out fields that only the device knows. For everyday props the quantity is sent as a text. */
export function sentLine(line: RequestLine, asText: boolean) {
  const {
    rowStatus: _status,
    originQty: _qty,
    originAmount: _amount,
    applyQty: _all,
    newmaxQty: _most,
    screenapplyQty: _screen,
    newscreenapplyQty: _mostScreen,
    maxQty: _allowed,
    isexclusive: _is,
    ...sent
  } = line
  return asText ? { ...sent, reqQty: String(sent.reqQty) } : sent
}
