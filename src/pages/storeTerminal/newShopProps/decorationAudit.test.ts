import { afterEach, expect, test } from 'vitest'
import { officeUser, openPage } from '#test/openPage'
import { storage } from '#test/storage'
import './DecorationPage.vue'

const line = {
  id: 1,
  skuId: 101,
  shopId: 11,
  productName: '射灯',
  productCode: 'DJ1',
  retailPrice: 10,
  payPrice: 10,
  payamount: 20,
  reqQty: 2,
  propertyLst: [],
}
const header = {
  id: 7,
  billCode: 'XD7',
  ouId: 3,
  shopId: 11,
  shopName: '人民路店',
  customerId: 511,
  status: 0,
  checkStatus: 1,
  createrId: 102,
  receiptDate: '2027-01-05T00:00:00Z',
  openingDate: '2027-01-15T00:00:00Z',
  modifiedTime: '2026-12-24T01:00:00Z',
  modifiedBy: '李敏',
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const replies = {
  'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Send: true, Audit: true },
  'AuditLog/GetAuditFlowLog': [],
  'Questionnaire/GetAll': { items: [] },
  'StoreDecorationReqOrder/Get': header,
  'StoreDecorationReqOrder/GetReqDtl': { items: [line], totalCount: 1 },
  'StoreDecorationReqOrder/GetReqSubmit': null,
  'StoreDecorationReqOrder/GetReqContent': [],
  'StoreDecorationReqOrder/GetReqDesign': [{ version: 1, versionSeq: 1, status: 2 }],
  'StoreDecorationReqOrder/Audit': null,
}
const address = 'pages/StoreTerminal/PropsAndMaterials/StoreDecoration/storedecorationDetail?id=7'

async function typeOpinion(text: string) {
  const field = document.querySelector<HTMLTextAreaElement>('[role=dialog] textarea')!
  field.value = text
  field.dispatchEvent(new Event('input'))
  await page.settle()
}

test('an auditor is shown what the store has changed meanwhile before approving its props', async () => {
  page = await openPage(address, { user: officeUser, replies: { ...replies } })
  page.replies['StoreDecorationReqOrder/Get'] = { ...header, modifiedTime: '2026-12-24T02:00:00Z' }
  page.replies['StoreDecorationReqOrder/GetReqDtl'] = { items: [{ ...line, reqQty: 90 }], totalCount: 1 }
  await page.tap('审核', '通过')
  expect(page.text()).toContain('射灯 2 → 90')
  expect(page.sent('StoreDecorationReqOrder/Audit')).toEqual([])
  await page.tap('仍然审核')
  expect(page.sent('StoreDecorationReqOrder/Audit')).toMatchObject([{ id: 7, checkResult: 1 }])
})

test.each([
  ['its papers, while there is no design', 1, [], '审核资料'],
  ['a design', 1, [{ version: 1, versionSeq: 1, status: 1 }], '审核设计'],
  ['its props, with a design that has passed', 1, replies['StoreDecorationReqOrder/GetReqDesign'], '审核'],
  ['nothing, once it is audited', 2, replies['StoreDecorationReqOrder/GetReqDesign'], undefined],
])('a request whose service reports no stage lets head office audit %s', async (_case, status, designs, step) => {
  page = await openPage(address, {
    user: officeUser,
    replies: {
      ...replies,
      'StoreDecorationReqOrder/Get': { ...header, status, checkStatus: 0 },
      'StoreDecorationReqOrder/GetReqDesign': designs,
    },
  })
  await page.settle()
  const steps = [...document.querySelectorAll('button')].map(({ textContent }) => textContent?.trim())
  expect(steps.filter((text) => text?.startsWith('审核'))).toEqual(step ? [step] : [])
  if (step !== '审核') return
  await page.tap('审核', '通过')
  expect(page.sent('StoreDecorationReqOrder/Audit')).toHaveLength(1)
})

test('a request shows the same status name on its page as in its list', async () => {
  const sent = { ...header, billStatusName: '已送审' }
  page = await openPage(address, { replies: { ...replies, 'StoreDecorationReqOrder/Get': sent } })
  expect(page.text()).toMatch(/XD7 已送审/)
})

test("a reviewer's own refusal of one design isn't reported as a change when auditing the next", async () => {
  const designs = [1, 2].map((version) => ({ version, versionSeq: 1, status: 1 }))
  page = await openPage(address, {
    user: officeUser,
    replies: {
      ...replies,
      'StoreDecorationReqOrder/GetReqDesign': () => designs,
      'StoreDecorationReqOrder/ReqDesingAudit': () => void (designs[0].status = 3),
    },
  })
  await page.settle()
  await page.tap('审核设计')
  await typeOpinion('太暗')
  await page.tap('不通过')
  await page.settle()
  expect(page.sent('StoreDecorationReqOrder/ReqDesingAudit')).toHaveLength(1)
  await page.tap('审核设计', '通过')
  expect(page.text()).not.toContain('内容已有变化')
  expect(page.sent('StoreDecorationReqOrder/ReqDesingAudit')).toHaveLength(2)
})

test('refused papers go back to the store that sent them, with the reason', async () => {
  page = await openPage(address, {
    user: officeUser,
    replies: {
      ...replies,
      'StoreDecorationReqOrder/Get': { ...header, status: 1, checkStatus: 0 },
      'StoreDecorationReqOrder/GetReqDesign': [],
      'StoreDecorationReqOrder/ReqContentCheck': null,
      'StoreDecorationReqOrder/AntiSend': null,
    },
  })
  await page.tap('审核资料')
  await typeOpinion('缺平面图')
  await page.tap('不通过')
  await page.settle()
  expect(page.sent('StoreDecorationReqOrder/ReqContentCheck')).toMatchObject([{ id: 7, checkOpinion: '缺平面图' }])
  expect(page.sent('StoreDecorationReqOrder/AntiSend')).toMatchObject([{ id: 7 }])
})

test("a store's unsaved answers survive a reload, and are merged with a colleague's newer ones", async () => {
  const question = { questionTitle: '门头', type: 'text', optionsData: [], checkValue: '' }
  const submit = {
    propMatReqId: 7,
    marketingManager: '李敏',
    consigneePhone: '1',
    formContent: JSON.stringify([question]),
  }
  const content = {
    ...replies,
    'StoreDecorationReqOrder/Get': { ...header, checkStatus: 0 },
    'StoreDecorationReqOrder/GetReqSubmit': submit,
    'StoreDecorationReqOrder/AddOrUpdateReqSubmit': null,
  }
  page = await openPage(address, { replies: content })
  await page.type('门头', '发光字')
  window.dispatchEvent(new Event('pagehide'))
  const names = ['windowName', `typed:${address}`]
  const kept = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()
  const now = { ...submit, consigneePhone: '2' }
  page = await openPage(address, {
    storage: kept,
    replies: { ...content, 'StoreDecorationReqOrder/GetReqSubmit': now },
  })
  await page.tap('保存')
  const [sent] = page.sent('StoreDecorationReqOrder/AddOrUpdateReqSubmit')
  expect(sent.consigneePhone).toBe('2')
  expect(JSON.parse(String(sent.formContent))).toMatchObject([{ questionTitle: '门头', checkValue: '发光字' }])
})

test('a new delivery address is saved before the answers are sent', async () => {
  const formContent = JSON.stringify([{ title: '门头', type: 'text', optionsData: [], checkValue: '发光字' }])
  const submit = { propMatReqId: 7, marketingManager: '李敏', consigneePhone: '1', formContent }
  const reqConsignee = { propMatReqId: 7, consignee: '李敏', completeAddress: '人民路 1 号' }
  page = await openPage(address, {
    replies: {
      ...replies,
      'Questionnaire/GetAll': { items: [{ title: '门头', type: 'text', optionsData: [] }] },
      'StoreDecorationReqOrder/Get': { ...header, checkStatus: 0, reqConsignee },
      'StoreDecorationReqOrder/GetReqSubmit': submit,
      'StoreDecorationReqOrder/Update': null,
      'StoreDecorationReqOrder/Send': null,
    },
  })
  const isOff = (name: string) => (page.find(name).closest('button') as HTMLButtonElement).disabled
  expect([isOff('保存'), isOff('提交')]).toEqual([true, false])
  storage.set('dataInfo', { ...header, reqConsignee: { ...reqConsignee, completeAddress: '解放路 2 号' } })
  await page.stack.open('pages/workTask/agency/agency')
  await page.stack.back()
  await page.settle()
  expect([isOff('保存'), isOff('提交')]).toEqual([false, true])
  await page.tap('保存')
  const [saved] = page.requests.filter(({ name }) => name.endsWith('/Update')).map(({ body }) => body)
  expect(saved).toMatchObject({ reqConsignee: { completeAddress: '解放路 2 号' } })
  await page.tap('提交')
  expect(page.sent('StoreDecorationReqOrder/Send')).toMatchObject([{ id: 7 }])
})

test("a store reads why its request was returned, and can't delete it with unsaved answers", async () => {
  const back = { ...header, status: 3, checkOpinion: '射灯太多' }
  const rights = { Update: true, Delete: true }
  page = await openPage(address, {
    replies: {
      ...replies,
      'ModuleManagement/GetButtonPermission': rights,
      'AuditLog/GetAuditFlowLog': [{ userName: '李敏', checkResult: '射灯太多', createdTime: '' }],
      'StoreDecorationReqOrder/Get': back,
    },
  })
  expect(page.text().match(/\S*射灯太多/g)).toEqual(['驳回意见：射灯太多'])
  page.close()
  page = await openPage(address, {
    replies: {
      ...replies,
      'ModuleManagement/GetButtonPermission': rights,
      'StoreDecorationReqOrder/Get': { ...back, checkStatus: 2 },
    },
  })
  await page.type('市场负责人', '许倩')
  await page.tap('更多', '删除')
  expect(page.text()).toContain('请先保存页面信息')
  expect(page.sent('StoreDecorationReqOrder/Delete')).toEqual([])
})

test("a store's answers can't be submitted while one of their files is still uploading", async () => {
  const formContent = JSON.stringify([{ title: '门头', type: 'text', optionsData: [], checkValue: '发光字' }])
  page = await openPage(address, {
    replies: {
      ...replies,
      'StoreDecorationReqOrder/Get': { ...header, checkStatus: 0 },
      'StoreDecorationReqOrder/GetReqSubmit': { propMatReqId: 7, formContent },
      'FileTransfer/Upload': () => new Promise(() => {}),
    },
  })
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  Object.defineProperty(input, 'files', { value: [new File(['drawing'], '平面图.pdf')] })
  input.dispatchEvent(new Event('change'))
  await page.settle()
  await page.tap('提交')
  expect(page.text()).toContain('还有文件没有上传')
  expect(page.sent('StoreDecorationReqOrder/Send')).toEqual([])
})
