import { expect, test } from 'vitest'
import { kitchenPaper } from './kitchen'
import { labelPaper } from './labels'
import { listPaper } from './list'
import { salePaper } from './sale'
import type { PrintTemplate, TemplateItem } from './template'

const design = (...items: (Partial<TemplateItem> & { printItemId: number })[]): PrintTemplate => ({
  basShiftPrintTemplateDtlDto: items,
})
const json = JSON.stringify
const columns = (...names: string[]) => ({ value: names.map((name) => ({ name, value: name })) })

test("a receipt leaves out a line of the shop's own columns that has none or too many", () => {
  const item = {
    printItemId: 6,
    itemValue: 'PI005',
    itemJson: json({ firstLine: columns('a', 'b'), secondLine: columns('a', 'a', 'a', 'a', 'a', 'a') }),
  }
  expect(salePaper(design(item), { detailList: [{ a: 1 }] })).toMatchObject([
    { heading: [['a', 'b']], lines: [['1', '']] },
  ])
})

test("a parcel's receipt shows the postage that is paid beside the goods", () => {
  const totals = design({ printItemId: 7, childNodes: [{}] })
  const values = { qty: 1, payamount: 129, preferentialAmount: 0, actualPayamount: 141.5 }
  const linesOf = (more: object) => salePaper(totals, { ...values, ...more })[0].lines
  expect(linesOf({ consigneeList: [{ posTage: 12.5 }] })).toEqual([
    ['数量 :1', '应收 :129'],
    ['运费 :12.5'],
    ['优惠 :0', '实收 :141.5'],
  ])
  expect(linesOf({ consigneeList: [] })).toHaveLength(2)
})

test('a list of takings: each sum stands below its table, columns in the order of the design', () => {
  const paper = listPaper(
    design(
      { printItemId: 7, itemValue: 'TOTAIL0013' },
      { printItemId: 7, itemValue: 'OWN', itemName: '小费合计', itemTypeCode: 'tips', seq: 14 },
      { printItemId: 2, itemValue: 'false' },
      { printItemId: 4, itemValue: json(['TOTAIL005', 'TOTAIL004']) },
      { printItemId: 1, itemValue: 'TOTAIL001?清单' },
    ),
    { title: '今天', pays: [{ paymentName: '现金', amount: 5 }], amount: 5, tips: 2 },
  )
  expect(paper.map(({ heading, lines }) => [...heading, ...lines])).toEqual([
    [['清单']],
    [],
    [
      ['收款金额', '收款方式'],
      ['5', '现金'],
    ],
    [['收款金额合计 :5']],
    [['小费合计 :2']],
  ])
})

test('a kitchen ticket reads as designed; goods with a specification or a wish have a second line', () => {
  const detailList = [
    { qty: 1, productName: '拿铁', productProperty: '少冰', specValueName: '大杯' },
    { qty: 1, productName: '拿铁', productProperty: '', specValueName: '热,大杯' },
    { qty: 1, productName: '拌面', productProperty: '不辣' },
    { qty: 2, productName: '橙汁' },
  ]
  const lines = kitchenPaper(design({ printItemId: 3, itemValue: json(['ORD005', 'ORD001']) }, { printItemId: 4 }), {
    ticketNo: 'A7',
    billDate: '12:00',
    detailList,
    totalNumber: 5,
  })
  expect(lines.map((line) => (typeof line === 'string' ? line : line.columns.join('|')))).toEqual([
    '取餐码:A7',
    '下单时间:12:00',
    'rule',
    '数量|商品',
    'rule',
    '1|拿铁',
    ' |大杯/少冰',
    'rule',
    'room',
    '1|拿铁',
    ' |热,大杯',
    'rule',
    'room',
    '1|拌面',
    ' |不辣',
    'rule',
    'room',
    '2|橙汁',
    'rule',
    'room',
    '商品总数：5',
  ])
})

test('each piece that is still to be served gets a label with its number and the total', () => {
  const setting = (printItemId: number, more = {}) => ({ printItemId, itemValue: json({ itemValue: true, ...more }) })
  const detailList = [
    { qty: 2, productName: '拿铁' },
    { qty: 2, rejQty: 2, productName: '退掉的' },
    { qty: 0.5, productName: '橙汁', productProperty: '去冰', specValueName: '大杯' },
  ]
  const labels = labelPaper(
    design(
      setting(2),
      setting(3),
      setting(4, { boldValue: '1' }),
      setting(7, { inputValue: '请在三十分钟内饮用完毕谢谢' }),
    ),
    { ticketNo: 'A7', detailList },
  )
  expect(labels.map((texts) => texts.map(([, , text]) => text).slice(1, 3))).toEqual([
    ['1/2.5', '拿铁'],
    ['2/2.5', '拿铁'],
    ['3/2.5', '橙汁'],
  ])
  expect(labels[0]).toEqual([
    [30, 10, 'A7', 2],
    [150, 24, '1/2.5', 1],
    [30, 70, '拿铁', 2.5],
    [30, 115, '请在三十分钟内饮用完', 1],
    [30, 145, '毕谢谢', 1],
  ])
})

test('the label of each cup says whether this one was changed', () => {
  const template = design({ printItemId: 5, itemValue: json({ itemValue: true }) })
  const wishes = (productProperty: string) =>
    labelPaper(template, { detailList: [{ qty: 3, productProperty }] }).map((texts) => texts.at(-1)?.[2])
  expect(wishes('改2,少糖')).toEqual(['改,少糖', '改,少糖', '少糖'])
  expect(wishes('补打,改1,少糖')).toEqual(['补打,改,少糖', '补打,少糖', '补打,少糖'])
  expect(wishes('补打,改1')).toEqual(['补打,改', '补打', '补打'])
})

test('the label of a guest without a card or a table names neither', () => {
  const settings = { itemValue: json({ itemValue: true }) }
  const template = design({ printItemId: 1, ...settings }, { printItemId: 8, ...settings })
  const texts = (values: object) =>
    labelPaper(template, { ...values, detailList: [{ qty: 1 }] })[0].map(([, , text]) => text)
  expect(texts({ memberName: null })).toEqual([expect.stringMatching(/好$/)])
  expect(texts({ memberName: '李敏', tableName: '8' })).toEqual([expect.stringMatching(/好,李敏$/), '【8】'])
})

test.each([
  [4, '晚上好'],
  [11, '早上好'],
  [12, '中午好'],
  [14, '下午好'],
  [18, '晚上好'],
])('at %i o’clock a label says %s', (hour, greeting) => {
  const now = new Date(2026, 0, 1, hour)
  expect(
    labelPaper(
      design({ printItemId: 1, itemValue: json({ itemValue: true }) }),
      { memberName: '李敏', detailList: [{ qty: 1 }] },
      now,
    )[0][0][2],
  ).toBe(`${greeting},李敏`)
})

test("an unreadable design is reported before printing, except for pictures that don't print", () => {
  const broken = design({ printItemId: 10, itemValue: '[{' })
  expect(() => salePaper(broken, {})).toThrow('打印模板中有无法读取的内容')
  expect(salePaper(broken, {}, { noPictures: true })).toMatchObject([{ piece: 'pictures', lines: [] }])
})
