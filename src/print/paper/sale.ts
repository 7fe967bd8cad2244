import { FLOAT_CALC } from '@/common'
import { blocksOf, ownTable, rowsOf, type Block, type Contents, type Dialect, type Line } from './block'
import { piecesOf, salePieces, type SalePiece } from './pieces'
import {
  pictureIn,
  postageIn,
  readSettings,
  textOf,
  type PrintTemplate,
  type PrintValues,
  type TemplateItem,
} from './template'

/** From the top of the paper down. */
const order: SalePiece[] = [
  'logo',
  'title',
  'subtitle',
  'emphasisedFields',
  'headerFields',
  'middleFields',
  'lastFields',
  'goods',
  'totals',
  'payments',
  'footer',
  'pictures',
  'receiptLink',
]

const qrOfNumber = 'smallTicketNoEcode'

/** Labelled values. With `blank`, an empty value or 0 leaves only its label. */
const fields =
  (blank: boolean) =>
  ({ childNodes }: TemplateItem, values: PrintValues) => ({
    lines: (childNodes ?? []).flatMap(({ templateName, templateTypeCode = '' }): Block['lines'] => {
      const value = values[templateTypeCode]
      if (templateTypeCode === qrOfNumber) return value ? [{ base64: textOf(value) }] : []
      return [[`${textOf(templateName)} :${textOf(blank ? value || '' : value)}`]]
    }),
  })

/** The goods by the columns of the design: titles, then the fields that fill them. */
const tables: Record<string, [title: string, field: string][][]> = {
  PI001: [
    [['商品', 'skuName']],
    [
      ['零售价', 'retailPrice'],
      ['折扣', 'discount'],
      ['数量', 'qty'],
      ['金额', 'payamount'],
    ],
  ],
  PI002: [
    [['商品', 'skuName']],
    [
      ['零售价', 'retailPrice'],
      ['数量', 'qty'],
      ['金额', 'payamount'],
    ],
  ],
  PI003: [
    [
      ['商品', 'skuName'],
      ['零售价', 'retailPrice'],
      ['折扣', 'discount'],
      ['数量', 'qty'],
      ['金额', 'payamount'],
    ],
  ],
  PI004: [
    [
      ['商品', 'skuName'],
      ['零售价', 'retailPrice'],
      ['数量', 'qty'],
      ['金额', 'payamount'],
    ],
  ],
}

function goods(item: TemplateItem, { detailList }: PrintValues, { unit = '' }: Dialect) {
  if (item.itemValue === 'PI005') return ownTable(item, detailList)
  const table = tables[textOf(item.itemValue)] ?? []
  const cell = (record: PrintValues, field: string) => textOf(record[field]) + (field === 'payamount' ? unit : '')
  return {
    heading: table.map((line) => line.map(([title]) => title)),
    lines: rowsOf(detailList).flatMap((record) => table.map((line) => line.map(([, field]) => cell(record, field)))),
  }
}

function payments({ childNodes }: TemplateItem, values: PrintValues, { colon = ' :' }: Dialect) {
  const isOn = (code: string) => (childNodes ?? []).some(({ templateCode }) => templateCode === code)
  if (!isOn('PD001')) return {}
  const lines = rowsOf(values.payList).map((payment): Line => {
    const amount = textOf(payment.amount)
    const isForeign = isOn('PD002') && Number(payment.currencyRate ?? 1) !== 1
    return [
      `${textOf(payment.paymentName)}${colon}${isForeign ? `${textOf(payment.symbol)}${textOf(payment.orgAmount)}(${amount})` : amount}`,
    ]
  })
  return { heading: [['支付明细']], lines: [...lines, [`找零金额 :${textOf(values.changeAmount)}`]] }
}

const contents: Contents<SalePiece> = {
  logo: ({ itemValue }) => ({ lines: pictureIn(itemValue) ? [{ base64: pictureIn(itemValue) }] : [] }),
  title: ({ itemValue, childNodes }, values) => ({
    lines: /^HEA00[12]$/.test(textOf(itemValue))
      ? (childNodes ?? []).map(({ templateTypeCode = '' }) => [textOf(values[templateTypeCode])])
      : [[textOf(itemValue).replace('HEA003?', '')]],
  }),
  subtitle: ({ itemValue }) => ({ lines: [[textOf(itemValue)]] }),
  emphasisedFields: fields(false),
  headerFields: fields(true),
  middleFields: fields(true),
  lastFields: fields(false),
  goods: goods,
  totals({ childNodes }, values) {
    const { qty, payamount, preferentialAmount, actualPayamount } = values
    const postage = postageIn(values)
    return {
      // The block is printed once for each entry of the design, whatever the entry contains.
      lines: (childNodes ?? []).flatMap(() => [
        [`数量 :${textOf(qty)}`, `应收 :${textOf(payamount)}`],
        ...(postage ? [[`运费 :${postage}`]] : []),
        [`优惠 :${textOf(preferentialAmount)}`, `实收 :${textOf(actualPayamount)}`],
      ]),
    }
  },
  payments: payments,
  footer: ({ itemValue }) => ({ lines: [[textOf(itemValue)]] }),
  pictures: ({ itemValue }, _values, { noPictures }) => ({
    lines: (noPictures ? [] : readSettings<{ pictureUrl?: string; text?: string }[]>(itemValue))
      .map(({ pictureUrl, text }) => ({ base64: pictureIn(pictureUrl), caption: text }))
      .filter(({ base64 }) => base64),
  }),
  receiptLink: (_item, { weixinSmallRoutineLink: link, weixinSmallRoutineLinkText: caption }) => ({
    lines: link ? [{ base64: textOf(link), caption: textOf(caption) }] : [],
  }),
}

/** The paper of a sales receipt. */
export function salePaper(template: PrintTemplate, values: PrintValues, dialect: Dialect = {}) {
  const printedValues = {
    ...values,
    employeeName: values.employeeName ?? '',
    // The points before this sale.
    availableIntegral: FLOAT_CALC.add(Number(values.availableIntegral) || 0, Number(values.dischargeIntegral) || 0),
  }
  return blocksOf(piecesOf(template, salePieces), contents, ({ piece }) => order.indexOf(piece), printedValues, dialect)
}
