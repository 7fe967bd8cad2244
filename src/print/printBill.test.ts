import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setData } from '@/store'
import { openPage, refused } from '#test/openPage'
import { storage } from '#test/storage'
import { printBill } from './printBill'

const sent: { url: string; text: string }[] = []
/** The print service's answer to each job. */
let answer = ''
class OpenSocket extends EventTarget {
  readyState = 0
  bufferedAmount = 0
  constructor(readonly url: string) {
    super()
    queueMicrotask(() => {
      this.readyState = 1
      this.dispatchEvent(new Event('open'))
    })
  }
  send(text: string) {
    sent.push({ url: this.url, text })
    const task = /taskid=(\w+)/.exec(text)![1]
    if (answer) this.dispatchEvent(new MessageEvent('message', { data: `${task}=${answer}` }))
  }
  close() {}
}

const config = { id: 1, printerType: 4, posIp: '10.0.0.5' }
const content = 'LODOP.ADD_PRINT_TEXTA("billCode",10,20,90,24,"");\nLODOP.ADD_PRINT_TEXTA("printer",10,20,90,24,"");'
const replies = {
  'SdPosConfig/getInfo': { items: [config] },
  'InvMoveInoutManagement/Print': [{ templateFileId: 7 }, { templateFileId: 8, isDefault: true }],
  'PrintTemplateManagement/GetTemplateFileById': { content },
}
const bill = {
  allowed: true,
  isModified: false,
  template: 'InvMoveInoutManagement/Print',
  record: async () => ({ record: { billCode: 'DB1' } }),
}

let page: Awaited<ReturnType<typeof openPage>>
const open = async (changed: object = {}) =>
  (page = await openPage('pages/inv/setting/setting', { replies: { ...replies, ...changed } }))
beforeEach(() => {
  sent.length = 0
  answer = ''
  setData({ key: 'printConfig', value: null })
  window.nativeShell = { plugins: { WebSocket: OpenSocket } }
})
afterEach(() => {
  delete window.nativeShell
  page.close()
})

test("a bill prints on the PC of the settings, with the default template and the user's name", async () => {
  await open({ 'SdPosConfig/getInfo': { items: [{ ...config, posIp: '10.0.0.5:9000' }] } })
  expect(await printBill(bill)).toBe(true)
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  expect(page.sent('PrintTemplateManagement/GetTemplateFileById')).toEqual([{ id: '8' }])
  expect(sent[0].url).toBe('ws://10.0.0.5:9000/c_webskt/')
  expect(sent[0].text).toMatch(/1_content=DB1.*2_content=张文/s)
  await vi.waitFor(() => page.find('发送打印任务成功'))
})

test('slow print settings cover the screen, so that nobody taps twice and gets two papers', async () => {
  let give = () => {}
  await open({ 'SdPosConfig/getInfo': () => new Promise((resolve) => (give = () => resolve({ items: [config] }))) })
  const printed = printBill(bill)
  await vi.waitFor(() => page.find('加载中'))
  give()
  expect(await printed).toBe(true)
})

test('a job that the print service accepted but did not print is reported as not printed', async () => {
  answer = 'FALSE'
  await open()
  await printBill(bill)
  await vi.waitFor(() => page.find('没有打印这张单据'))
})

test.each([
  ['no right', {}, { allowed: false }, '无打印权限！'],
  ['unsaved changes', {}, { isModified: true }, '请先保存!'],
  [
    'another way of printing',
    { 'SdPosConfig/getInfo': { items: [{ ...config, printerType: 2 }] } },
    {},
    '单据只能由电脑打印',
  ],
  ['no template', { 'InvMoveInoutManagement/Print': [] }, {}, '未获取到打印模板, 请前往中台打印模板页面维护!'],
  [
    'a template without a file',
    { 'PrintTemplateManagement/GetTemplateFileById': refused('打印模板文件不存在') },
    {},
    '打印模板文件不存在',
  ],
])("a bill isn't printed, and the user is told why: %s", async (_case, changed, own, message) => {
  await open(changed)
  expect(await printBill({ ...bill, ...own })).toBe(false)
  await page.settle()
  expect([page.text().includes(message), sent]).toEqual([true, []])
})

test.each([
  ['no settings', [], '未获取到打印相关设置，请前往打印设置页面配置!'],
  ['no PC', [{ ...config, posIp: '' }], '未获取到电脑IP，请前往打印设置页面配置!'],
  ['a wrong address', [{ ...config, posIp: '10.0.0.5/x@y' }], '电脑IP“10.0.0.5/x@y”不正确，请前往打印设置页面修改!'],
])('%s: the way to the print settings is offered', async (_case, items, message) => {
  await open({ 'SdPosConfig/getInfo': { items } })
  const printed = printBill(bill)
  await vi.waitFor(() => page.find(message))
  await page.tap('前往')
  expect([await printed, page.stack.top?.route, sent]).toEqual([false, 'pages/printSetting/printSetting', []])
})

test('forbidden commands and missing fields of a template are named once, and the rest prints', async () => {
  const tables = ['lines/名称:name/数量:applyQty', 'none/条码:barcode', 'linez', 'lines', 'goods'].map(
    (table) => `LODOP.ADD_PRINT_TABLE(1,2,3,4,"${table}");`,
  )
  const vain = `LODOP.WRITE_FILE_TEXT(0,"a","b");LODOP.ADD_PRINT_TEXTA("colour",1,2,3,4,"");${tables.join('')}`
  await open({ 'PrintTemplateManagement/GetTemplateFileById': { content: content + vain } })
  const record = { billCode: 'DB1', lines: [{ name: '上衣' }], none: [], goods: [] }
  const withLines = {
    ...bill,
    record: async () => ({ record, plugin: { goodsColumn: [{ label: '名称', prop: 'name' }] } }),
  }
  expect([await printBill(withLines), await printBill(withLines)]).toEqual([true, true])
  await page.settle()
  expect(
    page.text().match(/不允许的指令：WRITE_FILE_TEXT\n单据没有的字段：colour、applyQty、linez、lines(?!、)/g),
  ).toHaveLength(1)
  expect(storage.get('wsHostURI')).toBe('ws://10.0.0.5:8000/c_webskt/')
  await vi.waitFor(() => expect(sent).toHaveLength(2))
})
