import { afterEach, expect, test, vi } from 'vitest'
import { state } from '@/store'
import { openPage, refused } from '#test/openPage'

const config = {
  id: 5,
  groupId: 1,
  employeeId: 9,
  printerType: 4,
  posIp: '10.0.0.5',
  ticketTemplateId: 81,
  ticketTemplateName: '小票',
  ticketPrintingNumber: 1,
}
const templates = [
  { id: 1, templateName: '窄', isDefault: true },
  { id: 2, templateName: '宽', templateSize: '80 mm', isDefault: true },
]
const replies = {
  'SdPosConfig/getInfo': { items: [config] },
  'SdPosConfig/GetTemplateList': templates,
  'SdPosConfig/Creates': true,
}
async function open(changed: object = {}) {
  page = await openPage('pages/inv/setting/setting', { replies: { ...replies, ...changed } })
  await page.tap('打印设置')
  await vi.waitFor(() => page.find('打印方式'))
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('another kind of printer needs its own template and address, and is used for the next bill', async () => {
  let stored: object = config
  await open({
    'SdPosConfig/getInfo': () => ({ items: [stored] }),
    'SdPosConfig/Creates': ({ fields }: { fields: object }) => void (stored = fields),
  })
  await page.tap('C-lodop打印', '商米打印机网络版')
  expect(page.sent('SdPosConfig/GetTemplateList')).toMatchObject([{ mobileTemplateType: 10, moduleId: 3682, ouId: 0 }])
  await page.type('打印机IP', '')
  await page.tap('保存')
  expect([page.text().includes('请输入打印机ip'), page.sent('SdPosConfig/Creates')]).toEqual([true, []])

  await page.type('打印机IP', '10.0.0.999')
  await page.tap('保存')
  expect([page.text().includes('地址不正确'), page.sent('SdPosConfig/Creates')]).toEqual([true, []])

  await page.type('打印机IP', '10.0.0.9')
  await page.tap('打印模板')
  await vi.waitFor(() => page.find('窄'))
  await page.tap('窄', '保存')
  expect(page.sent('SdPosConfig/Creates')).toMatchObject([
    { type: 1, id: 5, printerType: 10, posIp: '10.0.0.9', ticketTemplateId: 1, employeeId: 0 },
  ])
  expect(state.printConfig).toMatchObject({ printerType: 10, posIp: '10.0.0.9' })
})

test('the first save creates the printer settings, and the second one changes them', async () => {
  let stored: object[] = []
  await open({
    'SdPosConfig/getInfo': () => ({ items: stored }),
    'SdPosConfig/Creates': ({ fields }: { fields: object }) => void (stored = [{ ...fields, id: 12 }]),
  })
  await page.tap('打印方式', 'C-lodop打印', '保存', '增加', '保存')
  expect(page.sent('SdPosConfig/Creates')).toMatchObject([
    { type: 0, id: 0 },
    { type: 1, id: 12, ticketPrintingNumber: 2 },
  ])
})

test('printer settings that failed to load can’t be overwritten, and are requested again', async () => {
  let hasFailed = false
  page = await openPage('pages/printSetting/printSetting', {
    replies: {
      ...replies,
      'SdPosConfig/getInfo': () => (hasFailed ? { items: [config] } : ((hasFailed = true), refused('系统繁忙'))),
    },
  })
  expect([page.text().includes('系统繁忙'), page.text().includes('打印方式')]).toEqual([true, false])
  await page.tap('重试')
  await page.type('电脑IP', '10.0.0.6')
  await page.tap('保存')
  expect(page.sent('SdPosConfig/Creates')).toMatchObject([{ type: 1, id: 5, posIp: '10.0.0.6', ticketTemplateId: 81 }])
})

test('a refused save keeps the changed printer settings, and leaving the page asks first', async () => {
  await open({ 'SdPosConfig/Creates': refused('无权修改') })
  await page.type('电脑IP', '10.0.0.6')
  await page.tap('保存')
  expect(page.text()).toContain('无权修改')
  await page.tap('返回')
  expect(page.text()).toContain('数据未保存,是否退出')
})
