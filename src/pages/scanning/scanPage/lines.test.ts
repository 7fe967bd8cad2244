import { expect, test } from 'vitest'
import type { BatchQuantity } from '@/bills/questions'
import { withBatches } from './batches'
import {
  addUnit,
  besides,
  lineOf,
  removeUnit,
  rowOf,
  scannedSince,
  totalOf,
  withZone,
  type Line,
  type Sku,
} from './lines'
import type { ScanRequest } from './request'

const shirt = { skuId: 1, skuCode: 'S1', barcode: '6901' } as Sku
const coat = { skuId: 2, skuCode: 'S2', barcode: '6902', uniqueMgt: true } as Sku

/** "6901 6901 -6901 C:U1 C:-U1 1/B1": barcodes of the shirt, a "-" takes back, "C:" are pieces of the coat, "1/" batches. */
function play(codes: string, rules: Parameters<typeof addUnit>[2] = {}) {
  let lines: Line[] = []
  for (const text of codes.split(' ')) {
    const [, kind, minus, code] = /^(C:|1\/)?(-)?(.+)$/.exec(text)!
    const unit = {
      code,
      isUnique: kind === 'C:' && /^u/i.test(code),
      sku: kind === 'C:' ? coat : { ...shirt, batchNo: kind ? code : '' },
    }
    try {
      lines = minus ? removeUnit(lines, unit).lines : addUnit(lines, unit, rules).lines
    } catch (error) {
      return `${show(lines)} ! ${(error as Error).message}`
    }
  }
  return show(lines)
}
const show = (lines: Line[]) =>
  lines
    .map((line) => [line.skuCode, line.batchNo, line.qty, line.productUniqueCode.join('+')].filter(Boolean).join(' '))
    .join(', ')

test.each([
  ['a second scan adds to the line and brings it to the top', '6901 C:x 6901', 'S1 2, S2 1'],
  ['each batch has a line', '1/B1 1/B2 1/B1', 'S1 B1 2, S1 B2 1'],
  ['a line that is taken back keeps its place and goes with its last piece', '6901 C:x 6901 C:x -6901 -6901', 'S2 2'],
  ['a piece counts once, however its code is spelled', 'C:U1 C:U2 C:u1', 'S2 2 U1+U2 ! 唯一码已录入，不能重复录入'],
  [
    'coded pieces leave by their codes only',
    'C:x C:U1 C:U2 C:-x C:-x',
    'S2 2 U1+U2 ! 唯一码数据只能通过反扫描唯一码删除',
  ],
  ['a code takes its own piece back', 'C:U1 C:U2 C:-u1', 'S2 1 U2'],
  ['nothing leaves that was not scanned', '6901 C:-U9', 'S1 1 ! 条码或唯一码: U9 未录入，无法反扫描'],
  ['nor a piece that was not', 'C:U1 C:-U9', 'S2 1 U1 ! 唯一码: U9 未录入，无法反扫描'],
])('lines on the scan page: %s', (_rule, codes, lines) => expect(play(codes)).toBe(lines))

test('without accumulation each piece has its own line, and no unique code counts twice', () => {
  expect(play('6901 6901 C:U1 C:U1', { accumulation: false })).toBe('S2 1 U1, S1 1, S1 1 ! 唯一码已录入，不能重复录入')
  expect(play('C:U1 C:U2 C:-U1', { accumulation: false })).toBe('S2 1 U2')
})

test('the source bill limits a SKU over all its batches', () => {
  expect(play('1/B1 1/B2 1/B1', { limit: 2 })).toBe('S1 B2 1, S1 B1 1 ! 当前条码已超可录数量，录入失败。')
})

test('a piece fits beside a quantity with decimals', () => {
  const line = lineOf({ skuId: 1, qty: 0.14 }, 'qty')
  const unit = { code: '6901', sku: shirt, isUnique: false }
  expect(addUnit([line], unit, { limit: 1.14 }).line.qty).toBe(1.14)
})

test('two lines of the same SKU have separate quantities and codes', () => {
  const unit = { code: 'U1', sku: coat, isUnique: true }
  const [second, first] = addUnit(addUnit([], unit).lines, { ...unit, code: 'U2' }, { accumulation: false }).lines
  expect([first.qty, first.productUniqueCode, second.productUniqueCode, coat.productUniqueCode]).toEqual([
    1,
    ['U1'],
    ['U2'],
    undefined,
  ])
})

test('a stored row becomes a line, and is saved with the quantity field of its bill', () => {
  const line = lineOf(
    { skuId: '7', firstQty: '3', uniqueMgt: 'true', lotMgt: 'null', productUniqueCode: 'a,b', batchNo: null },
    'firstQty',
  )
  expect(line).toMatchObject({
    skuId: 7,
    qty: 3,
    uniqueMgt: true,
    lotMgt: false,
    productUniqueCode: ['a', 'b'],
    batchNo: '',
  })
  expect(rowOf(line, 'firstQty')).toEqual(
    expect.not.objectContaining({ key: expect.anything(), qty: expect.anything() }),
  )
  expect([lineOf({ qty: 'null' }, 'qty').qty, lineOf({ qty: '0' }, 'qty').qty]).toEqual(['', 0])
})

test('after the bill has saved, only pieces that were scanned meanwhile are left', () => {
  const add = (lines: Line[], code: string, sku: Sku) =>
    addUnit(lines, { code, sku, isUnique: code.startsWith('U') }).lines
  const taken = add(add([], 'U1', coat), '6901', shirt)
  const now = add(add(taken, 'U2', coat), '6903', { ...shirt, skuId: 3, skuCode: 'S3' })
  expect(show(scannedSince(taken, now))).toBe('S3 1, S2 1 U2')
  expect([scannedSince(taken, taken), totalOf(now)]).toEqual([[], 4])
})

test('the new lines of a zone take the place of its old ones among the other zones', () => {
  const line = (locationCode: string, skuId: number) => ({ locationCode, skuId })
  const all = [line('A', 1), line('B', 1), line('B', 2), line('C', 1), line('B', 3)]
  expect(withZone(all, 'B', [line('B', 9)])).toEqual([line('A', 1), line('B', 9), line('C', 1)])
  expect(withZone(all.slice(0, 1), 'B', [line('B', 9)])).toEqual([line('A', 1), line('B', 9)])
})

test.each<[string, object, Record<string, number>, string]>([
  ['another batch takes them along', {}, { B2: 3 }, 'S2 B2 3 U1+U2'],
  ['no line has more than pieces', {}, { B1: 1, B2: 2 }, 'S2 B2 2 U2, S2 B1 1 U1'],
  ['nor one that stays without any', { DID: 5, id: 7 }, { B2: 3 }, 'S2 B2 3 U1+U2, S2 B1'],
])(
  'unique codes move with their pieces to another batch, and can still remove them: %s',
  (_case, own, pieces, left) => {
    const line = lineOf({ ...coat, ...own, batchNo: 'B1', qty: 3, productUniqueCode: ['U1', 'U2'] }, 'qty')
    const data = Object.entries(pieces).map(([batchNo, nowQty]) => ({ batchNo, nowQty }) as BatchQuantity)
    const request = { qtyKey: 'qty', locationCode: 'A' } as ScanRequest
    const lines = withBatches([line], { data, modifyItem: rowOf(line, 'qty') }, request, false)
    expect(show(lines)).toBe(left)
    expect(totalOf(removeUnit(lines, { code: 'U2', sku: coat, isUnique: true }).lines)).toBe(2)
  },
)

test('details of goods that come with a scan are added to the line that the goods already have', () => {
  const known = lineOf({ skuId: 1, firstQty: 2, batchNo: '', supplierName: 'null' }, 'firstQty')
  const details = { supplierName: '杭州厂', basProductPropertyRpcDtos: [{ propertyName: '季节' }] }
  const scan = (sku: object) => addUnit([known], { code: 'A', sku: { skuId: 1, ...sku } as Sku, isUnique: false }).line
  expect(scan(details)).toMatchObject({ qty: 3, ...details })
  // The device's own data knows neither.
  expect(addUnit([scan(details)], { code: 'A', sku: { skuId: 1 } as Sku, isUnique: false }).line).toMatchObject(details)
})

test.each([
  ['three equal pots', ['6901', '6901', '6901'], '6901', 'S1 1'],
  ['two coats, one of them without its code', ['6902', 'U1'], 'U2', 'S2 1 U2'],
])('a bill that has saved a line for each piece leaves only the next piece: %s', (_case, codes, nextCode, left) => {
  const add = (lines: Line[], code: string) =>
    addUnit(
      lines,
      { code, sku: code === '6901' ? shirt : coat, isUnique: code.startsWith('U') },
      { accumulation: false },
    ).lines
  const lines = codes.reduce(add, [])
  const rows = lines.map((line) => rowOf(line, 'qty'))
  expect(show(besides(rows, add(lines, nextCode), 'qty'))).toBe(left)
})

test('lines from before a reload go once they are saved, and a later one of the same SKU stays', () => {
  const before = [5, 2].map((qty) => lineOf({ ...shirt, qty }, 'qty'))
  const now = addUnit(before, { code: '6901', sku: shirt, isUnique: false }, { accumulation: false }).lines
  const rows = before.map((line) => rowOf(line, 'qty'))
  expect(show(besides(rows, now, 'qty'))).toBe('S1 1')
})
