import { blocksOf, ownTable, rowsOf, type Contents, type Dialect } from './block'
import { listPieces, piecesOf, type ListPiece, type Piece } from './pieces'
import { readSettings, textOf, type PrintTemplate, type PrintValues, type TemplateItem } from './template'

/** The sums of a list: where each stands, its field and its name. */
const totals: Record<string, { place: number; field: string; name: string }> = {
  TOTAIL0011: { place: 4, field: 'dtlqty', name: '销售数量合计' },
  TOTAIL0019: { place: 5, field: 'dtlretailamount', name: '零售金额合计' },
  TOTAIL0012: { place: 6, field: 'dtlpayamount', name: '结算金额合计' },
  TOTAIL0013: { place: 8, field: 'amount', name: '收款金额合计' },
  TOTAIL0015: { place: 10, field: 'couponqty', name: '券抵扣数量合计' },
  TOTAIL0016: { place: 11, field: 'couponamount', name: '券抵扣金额合计' },
  TOTAIL0017: { place: 13, field: 'giftamount', name: '礼品卡抵扣金额合计' },
}
const places: Partial<Record<ListPiece, number>> = {
  title: 1,
  conditions: 2,
  goods: 3,
  payments: 7,
  coupons: 9,
  giftCards: 12,
}
const placeOf = ({ piece, itemValue, seq }: Piece<ListPiece>) =>
  places[piece] ?? totals[textOf(itemValue)]?.place ?? seq ?? 99

/** The takings as a table. The design names its columns and their order by codes. */
const table =
  (list: string, columns: Record<string, [title: string, field: string]>) =>
  ({ itemValue }: TemplateItem, values: PrintValues) => {
    const codes = readSettings<string[]>(itemValue)
    const chosenColumns = codes.map((code) => columns[code]).filter((column) => !!column)
    if (!chosenColumns.length || codes.length > Object.keys(columns).length) return {}
    return {
      heading: [chosenColumns.map(([title]) => title)],
      lines: rowsOf(values[list]).map((record) => chosenColumns.map(([, field]) => textOf(record[field]))),
    }
  }

const contents: Contents<ListPiece> = {
  title: ({ itemValue }) => ({ lines: [[textOf(itemValue).replace('TOTAIL001?', '')]] }),
  conditions: ({ itemValue }, { title }, { conditionsLabel = '查询条件 :', alwaysPrintsConditions }: Dialect) => ({
    lines: itemValue === 'true' || alwaysPrintsConditions ? [[conditionsLabel + textOf(title)]] : [],
  }),
  goods: (item, { dtls }) => ownTable(item, dtls),
  payments: table('pays', { TOTAIL004: ['收款方式', 'paymentName'], TOTAIL005: ['收款金额', 'amount'] }),
  coupons: table('coupons', {
    TOTAIL006: ['代金券名称', 'couponName'],
    TOTAIL007: ['使用数量', 'qty'],
    TOTAIL008: ['实抵金额', 'amount'],
  }),
  giftCards: table('cards', { TOTAIL009: ['礼品卡名称', 'giftcardName'], TOTAIL0010: ['礼品卡金额', 'amount'] }),
  total(item, values) {
    const { itemName, itemTypeCode } = item
    const total = totals[textOf(item.itemValue)] ?? (itemName && { name: itemName, field: textOf(itemTypeCode) })
    return total ? { lines: [[`${total.name} :${textOf(values[total.field])}`]] } : {}
  },
}

/** The paper with a till's list of takings. */
export const listPaper = (template: PrintTemplate, values: PrintValues, dialect: Dialect = {}) =>
  blocksOf(piecesOf(template, listPieces), contents, placeOf, values, dialect)
