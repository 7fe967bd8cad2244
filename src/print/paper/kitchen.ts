import { rowsOf } from './block'
import { kitchenPieces, piecesOf, type KitchenPiece } from './pieces'
import { readSettings, textOf, type PrintTemplate, type PrintValues, type TemplateItem } from './template'

/** A line of a kitchen ticket, a horizontal rule, or a small gap. */
export type KitchenLine = { columns: string[]; size: 'small' | 'medium' | 'large'; right?: boolean } | 'rule' | 'room'

/** The facts of an order that the kitchen reads, by code. */
const facts: Record<string, [label: string, field: string]> = {
  ORD001: ['下单时间:', 'billDate'],
  ORD002: ['单据号:', 'billCode'],
  ORD003: ['单据类型:', 'saleTypeName'],
  ORD004: ['收银台:', 'counterName'],
  ORD005: ['取餐码:', 'ticketNo'],
  ORD006: ['桌号:', 'tableName'],
  ORD007: ['备注:', 'remark'],
}

const large = (...columns: string[]): KitchenLine => ({ columns, size: 'large' })
const small = ({ itemValue }: TemplateItem): KitchenLine => ({ columns: [textOf(itemValue)], size: 'small' })

const contents: Record<KitchenPiece, (item: TemplateItem, values: PrintValues) => KitchenLine[]> = {
  heading: (item) => [small(item)],
  subheading: (item) => [small(item), 'rule'],
  facts: ({ itemValue }, values) => [
    ...readSettings<string[]>(itemValue)
      .filter((code) => code in facts)
      .map((code): KitchenLine => {
        const [label, field] = facts[code]
        return { columns: [label + textOf(values[field])], size: /ORD00[12]/.test(code) ? 'medium' : 'large' }
      }),
    'rule',
  ],
  goods: (_item, { detailList, totalNumber }) => [
    large('数量', '商品'),
    'rule',
    ...rowsOf(detailList).flatMap(({ qty, productName, productProperty, specValueName }) => {
      // Hot or iced, the size, and what the customer wishes.
      const details = [specValueName, productProperty].filter(Boolean).map(textOf).join('/')
      return [
        large(textOf(qty), textOf(productName)),
        ...(details ? [large(' ', details)] : []),
        ...(['rule', 'room'] as const),
      ]
    }),
    { columns: [`商品总数：${textOf(totalNumber)}`], size: 'large', right: true },
  ],
}

/** The kitchen's paper for an order, in the order of the design. */
export const kitchenPaper = (template: PrintTemplate, values: PrintValues) =>
  piecesOf(template, kitchenPieces).flatMap((item) => contents[item.piece](item, values))
