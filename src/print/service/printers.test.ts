import { expect, test } from 'vitest'
import { PrinterList } from './printers'

const bridge = '(AO)Client-Bridge Driver'
const printers = new PrinterList()
printers.VERSION_EXT = true
printers.Printers = {
  default: 2,
  list: [
    {
      name: bridge,
      subdevlist: [
        {
          id: 'd1',
          name: '前台',
          ssbprinter: {
            list: { 0: { name: 'P0' }, 1: { name: 'P1', pagelist: { 0: { name: 'A4' }, 1: { name: 'A5' } } } },
          },
        },
        { id: 'd2', name: '仓库' },
      ],
    },
    { name: '激光', pagelist: [{ name: 'A4', id: 9 }, { name: '自定义' }] },
    { name: '针式', port: 'LPT1' },
  ],
}

test('printers are found by number, by name, and by -1 for the usual one', () => {
  expect([1, -1, '-1:port', 5].map((which) => printers.GET_PRINTER_NAME(which))).toEqual([
    '激光',
    '针式',
    'LPT1',
    'Printer NO. overflow',
  ])
  expect([printers.GET_PAGESIZES_LIST('激光', ',', 'pagelist', 'id'), printers.GET_PAGESIZES_LIST(7, ',')]).toEqual([
    '9,自定义',
    '',
  ])
  expect([
    printers.Get_AOBridge_SubPrinters_List('d1;前台', 'ID', ','),
    printers.Get_AOBridge_SubPrinters_PageSize_List(0, 'P1', ','),
  ]).toEqual(['0,1', 'A4,A5'])
  expect(new PrinterList().GET_PRINTER_NAME(0)).toBe('')
})

test('an entry of the printer list stands for its own printer, even after one with sub-devices', () => {
  expect(printers.Create_Printer_List().map(({ text, value }) => `${text}=${value}`)).toEqual([
    `${bridge},前台=${bridge},d1;前台`,
    `${bridge},仓库=${bridge},d2;仓库`,
    '激光=1',
    '针式=2',
  ])
  expect(printers.Create_Printer_List(true)[0]).toEqual({ text: `${bridge},..`, value: 0 })
})
