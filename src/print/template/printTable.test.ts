import { expect, test } from 'vitest'
import type { PrintColumns, PrintRow } from './columns'
import { PRINT_TABLE } from './printTable'

/** The table as one reads it: a line for each row, with bars between the cells. */
function read(rows: PrintRow[], columns: PrintColumns, withPages = false) {
  const place = document.createElement('div')
  place.innerHTML = PRINT_TABLE('', rows, columns, 'code', withPages)
  const text = (cell: Element) =>
    cell.innerHTML
      .replace(/<br>$/, '')
      .replaceAll('<br>', '+')
      .replace(/<[^>]+>/g, '')
  return [...place.querySelectorAll('tr')].map((row) => [...row.children].map(text).join('|'))
}

test('a flat print table numbers its rows, has totals below their columns, and escapes all text', () => {
  const rows = [
    { seq: 1, name: '<img src=x onerror=alert(1)>', outQty: 2, outAmount: '9.00', at: '2024-03-05T00:09:10Z' },
    { seq: '', name: '小计', outQty: 9 },
    { seq: 2, name: '总计', outQty: 9 },
    { seq: 3, name: 'B', outQty: 0, codes: [{ code: 'x' }, { code: 'y' }] },
  ]
  const columns = [
    { prop: 'seq', label: '#' },
    { prop: 'name', label: '名称', subLabel: ['A'] },
    { prop: 'outQty', label: '数量' },
    { prop: 'outAmount', label: '金额', totalNum: '9.00', subLabel: ['元'] },
    { prop: 'at', label: '时间' },
    { prop: 'codes', label: '码' },
  ]
  expect(read(rows, columns, true)).toEqual([
    '页码：##&nbsp;&nbsp;/##',
    '序号|名称|数量|金额|时间|码',
    '|A||元||',
    '1|&lt;img src=x onerror=alert(1)&gt;|2|9.00|2024/03/05 08:09:10|',
    '2|B|0|||x,y,',
    '总计||#####|9.00||',
  ])
  expect(PRINT_TABLE('', rows, columns, '', true)).toContain('colspan="6"')
})

test('a print table with its own headings has totals where the first heading line says', () => {
  const columns = [
    [
      { prop: 'seq', label: '序号', isTotalText: true, rowspan: 2 },
      { prop: 'group', label: '上衣' },
      { prop: 'size0', label: 'S', hasTotal: true },
      { prop: 'qty', label: '总计', hasTotal: true, totalNum: 3, rowspan: 2 },
    ],
    [
      { prop: 'group', label: '裤装' },
      { prop: 'size0', label: '28' },
    ],
  ]
  expect(read([{ seq: 1, group: '上衣', size0: 3, qty: 3 }], columns)).toEqual([
    '序号|上衣|S|总计',
    '裤装|28',
    '1|上衣|3|3',
    '总计||#####|3',
  ])
})

test('a stacked column of a print table shows several fields in a cell, even of a parent list', () => {
  const columns = [
    {
      colkey: [
        { label: '编码', prop: 'code' },
        { label: '数量', prop: 'qty' },
      ],
    },
    {
      colkey: [
        { label: '批次', prop: 'batch', parentKey: 'batches' },
        { label: '日期', prop: 'day' },
      ],
      time: true,
    },
  ]
  expect(read([{ code: 'A', qty: 0, batches: [{ batch: 'b1' }, { batch: 'b2' }], day: 'x' }], columns)).toEqual([
    '编码+数量|批次+日期',
    'A+0|b1、b2',
  ])
})
