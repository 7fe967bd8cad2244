import { expect, test } from 'vitest'
import type { PrintColumn } from '../template/columns'
import { allocationPrint } from './allocation'
import { otherGoodsPrint } from './otherGoods'
import { transferInPrint } from './transferIn'
import { transferOutPrint } from './transferOut'

const line = (productCode: string, basSpecgroupId_SpecgroupName: string, size: string, qty: number) => ({
  productCode,
  productName: productCode,
  basSpecgroupId_SpecgroupName,
  size,
  outQty: qty,
  inQty: qty - 1,
  outAmount: qty * 0.1,
  retailPrice: 0.1,
  productionDate: '2024-03-05T16:00:00Z',
})
const bill = {
  header: {
    billCode: 'DB-1',
    outdate: '2024-03-05T16:09:10Z',
    indate: null,
    createdTime: '2024-03-05T00:00:00Z',
    outStockId: 20,
    auditBy: '张文',
  },
  lines: [
    line('A', '上衣', 'S', 1),
    line('B', '裤装', '30', 4),
    line('A', '上衣', 'M', 2),
    line('A', '上衣', 'S', 2),
    line('B', '裤装', '28', 5),
    line('A', '上衣', 'L', 1),
  ],
  totals: { outQty: 15, inQty: 9, outAmount: 1.5, inAmount: 0.9 },
  rules: { Sys0001: '0', Sys0003: '2', Sys0005: '2', Sys0009: '6' },
}
const labels = (columns: PrintColumn[][]) => columns.map((row) => row.map(({ label }) => label).join('|'))

test('a printed transfer out has a column per size below its size group, and adds up batches', () => {
  const { record, plugin } = transferOutPrint(bill)
  expect(labels(plugin.sizeMatrixDataColumn)).toEqual(['序号|货号|名称|上衣|L|M|S|总计', '裤装|28|30|'])
  expect(record.sizeMatrixData).toMatchObject([
    { seq: 1, productCode: 'A', size0: 1, size1: 2, size2: 3, qty: 6 },
    { seq: 2, productCode: 'B', size0: 5, size1: 4, qty: 9 },
  ])
  expect(record.productSizeData).toMatchObject([
    { sizeQtyStr: 'S\\3, M\\2, L\\1', outAmount: 0.6 },
    { sizeQtyStr: '28\\5, 30\\4', qty: 9 },
  ])
  expect(record).toMatchObject({
    outdate: '2024/03/06',
    outdate_time: '2024/03/06 00:09:10',
    indate: '',
    createdTime: '2024年3月5日',
    totalCount: 15,
    outQty_total: 15,
  })
  expect(Object.keys(record).filter((name) => /^(billCode|outStockId|indate)_/.test(name))).toEqual([])
  expect(record.tableData[1]).toMatchObject({ outQty: 4, outAmount: '0.40', productionDate: '2024/03/06' })
})

test('a transfer receipt prints the received quantities, and an empty one still has its headings', () => {
  const { record, plugin } = transferInPrint(bill)
  expect(record.sizeMatrixData).toMatchObject([{ size0: 0, size1: 1, size2: 1, qty: 2 }, { qty: 7 }])
  expect(plugin.tableDataColumn.filter(({ hasTotal }) => hasTotal)).toMatchObject([
    { prop: 'inQty', totalNum: 9 },
    { prop: 'inAmount', totalNum: '0.90' },
  ])
  expect(record).toMatchObject({ inChecker: '张文', indate: '' })
  expect(labels(transferInPrint({ ...bill, lines: [] }).plugin.sizeMatrixDataColumn)).toEqual(['序号|货号|名称|总计'])
})

test.each([
  ['no parameters', { Sys0001: '', Sys0003: '', Sys0005: '', Sys0009: '' }, [79.9, 319.6]],
  ['no way of rounding', { ...bill.rules, Sys0009: '' }, ['79.90', '319.60']],
])('with %s no amount is rounded up', (_case, rules, [retailPrice, inAmount]) => {
  const lines = [{ ...line('A', '上衣', 'S', 4), retailPrice: 79.9, inAmount: 319.6 }]
  const { record, plugin } = transferInPrint({ ...bill, lines, totals: { inAmount: 319.6 }, rules })
  expect(record.tableData[0]).toMatchObject({ retailPrice, inAmount })
  expect(plugin.tableDataColumn.at(-1)).toMatchObject({ totalNum: inAmount })
})

test.each([
  ['the quantities that its service names', [{ qty: 3, inQty: 2, payamount: 1 }], 3],
  ['what came in, where it names none', [{ inQty: 2, payamount: 1 }], 2],
])('the printed total of an other-goods receipt adds up %s', (_case, lines, total) => {
  const printed = otherGoodsPrint({ ...bill, lines }, { qtyKey: 'inQty', isReceipt: true })
  expect(printed.record).toMatchObject({ inQty_total: total, payamount_total: 1 })
})

test('an allocation request prints its reason and its dates', () => {
  const { record } = allocationPrint(
    { ...bill, header: { billDate: '2024-03-05T16:00:00Z' }, lines: [{ qty: 2, retailAmount: 3, moveReason: null }] },
    (_key, text) => text,
  )
  expect(record).toMatchObject({
    billDate: '2024/03/06',
    preOutDate: '',
    tableData: [{ qty: 2, retailAmount: '3.00', moveReasonName: '' }],
  })
})
