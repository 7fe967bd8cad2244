import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { playBackEnd, refused } from '../../../tests/support/backEnd'
import { state, type PrintConfig } from '@/store'
import { readTemplate } from '../template/statements'
import { stretched } from './stretch'
import { PrintExecution } from './PrintExecution'
import { storage } from '#test/storage'

const template = `LODOP.ADD_PRINT_TEXT(10,0,100,20,"小票");
LODOP.ADD_PRINT_TEXTA("detailList*skuName",100,0,100,30,"商品");
LODOP.ADD_PRINT_LINE(90,0,130,200,2,1);
LODOP.ADD_PRINT_TEXTA("payList*amount",140,0,100,20,"收款");
LODOP.ADD_PRINT_TEXT(170,0,100,20,"谢谢惠顾");`
const placed = (record: Record<string, unknown>) =>
  stretched(readTemplate(template).statements, record).map(({ name, args }) =>
    args.slice(...(name === 'ADD_PRINT_LINE' ? [0, 3] : name === 'ADD_PRINT_TEXT' ? [0, 1] : [1, 2])),
  )

test.each([
  [
    'each list makes room for its rows, by its own spacing',
    { detailList: [1, 2, 3], payList: [1, 2] },
    [[10], [100], [90, 0, 190], [200], [258]],
  ],
  ['an empty list gives its row back', { detailList: [], payList: [1] }, [[10], [100], [90, 0, 100], [110], [140]]],
  ['a list that the order lacks moves nothing', { payList: [1] }, [[10], [100], [90, 0, 130], [140], [170]]],
])('the layout of a receipt template: %s', (_case, record, tops) => expect(placed(record)).toEqual(tops))

const item = { billCode: 'XS1', detailList: [] }
const config = {
  printerType: 4,
  posIp: 'pc',
  printTicketEnabled: true,
  ticketTemplateId: 81,
  ticketPrintingNumber: 1,
} as PrintConfig
beforeEach(() => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  storage.set('aliToken', 'Bearer T')
})
afterEach(() => vi.unstubAllGlobals())

test.each([
  ['no settings', null, 'POS设置没有查到当前账号数据'],
  ['a printer without a way there', { ...config, printerType: 1 }, 'POS设置没有设置打印方式，无法打印'],
  ['no PC', { ...config, posIp: '' }, '请先在店铺参数设置连接打印机的电脑ip'],
  ['no template', config, '没有可用的打印模板！'],
])('%s: the cashier hears why there is no receipt', async (_case, getInfo, words) => {
  playBackEnd({ 'SdPosConfig/GetPrintTemplateInfo': null })
  state.getInfo = getInfo
  await expect(
    PrintExecution({ PrintingDataForReceipts: { item, printSettlement: true, SD0015: '' } }),
  ).rejects.toThrow(words)
})

test('a till that prints no receipts automatically does so on request', async () => {
  playBackEnd({ 'SdPosConfig/GetPrintTemplateInfo': refused('维护中') })
  state.getInfo = { ...config, printTicketEnabled: false }
  await PrintExecution({ PrintingDataForReceipts: { item, printSettlement: true, SD0015: '' } })
  await expect(
    PrintExecution({ PrintingDataForReceipts: { item, printSettlement: false, SD0015: '' } }),
  ).rejects.toThrow('获取打印模板失败！')
})
