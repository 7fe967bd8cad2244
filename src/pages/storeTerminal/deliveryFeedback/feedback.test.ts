import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies } from '#test/openPage'
import './FeedbackList.vue'
import './FeedbackPage.vue'

const row = {
  sBillNo: 'WL1',
  invCode: 'QR2',
  ouId: 3,
  saleDnCode: 'FH1',
  inQty: 4,
  waybillCode: 'SF1',
  shopName: '人民路店',
}
const other = {
  id: 801,
  invCode: 'QR1',
  sbillCode: 'WL1',
  signedStatus: 1,
  feedback: '齐全',
  attachList: [],
  checkStatus: 1,
}
const replies: Replies = {
  'StSignedFeedback/GetInfo': other,
  'StSignedFeedback/GetSignedList': { items: [] },
  'PostSaleOrder/Get': { manualCode: 'M1', billTypeId: 1, groupId: 1, shopId: 11 },
  'InvOtherInManagement/GetOtherInForPrintByBillCode': { pagedResultDtoList: { items: [] } },
  'StSignedFeedback/CreateOrder': { errorCode: 0, data: { checkStatus: 0 } },
  'AuditLog/GetAuditFlowLog': [],
}
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  vi.useRealTimers()
  page?.close()
})
const open = async (data: object, isPage: number, more: Replies = {}) =>
  void (page = await openPage(
    `pages/StoreTerminal/PropsAndMaterials/signForFeedback/signForFeedbackDetail?isPage=${isPage}&data=${encodeURIComponent(JSON.stringify(data))}`,
    { user: storeUser, replies: { ...replies, ...more } },
  ))

test('the second delivery of a request has feedback of its own', async () => {
  await open(row, 0)
  expect(page.text()).not.toContain('齐全')
  await page.tap('保存')
  expect(page.text()).toContain('请选择签收类型')
  await page.tap('异常签收', '保存')
  expect(page.text()).toContain('异常签收单据问题图片必填')
  await page.tap('正常签收', '保存')
  expect(page.sent('StSignedFeedback/CreateOrder')).toMatchObject([
    {
      id: 0,
      sbillCode: 'WL1',
      invCode: 'QR2',
      shopId: 11,
      sbillTypeId: 1,
      signedStatus: 1,
      checkStatus: 0,
      inQty: 4,
      attachList: [],
    },
  ])
})

const unknown = refused('单据不存在')
test('a shop can sign for a delivery even if the service finds no feedback and no goods for it', async () => {
  await open(row, 0, {
    'StSignedFeedback/GetInfo': unknown,
    'StSignedFeedback/GetSignedList': unknown,
    'InvOtherInManagement/GetOtherInForPrintByBillCode': unknown,
  })
  await page.tap('正常签收', '保存')
  expect(page.sent('StSignedFeedback/CreateOrder')).toMatchObject([{ invCode: 'QR2', shopId: 11 }])
})

test.each([
  ['its request', 0, 'PostSaleOrder/Get'],
  ['the feedback that its list has', 1, 'StSignedFeedback/GetInfo'],
])("a delivery can't be signed for without %s", async (_case, isPage, question) => {
  await open(row, isPage, { [question]: unknown })
  expect(() => page.find('保存')).toThrow()
})

test('feedback whose save got no answer is not created twice', async () => {
  await open(row, 0, {
    'StSignedFeedback/CreateOrder': noConnection(),
    'StSignedFeedback/UpdateOrder': { errorCode: 0 },
  })
  await page.tap('正常签收', '保存')
  // The feedback may still be on its way.
  await page.tap('保存')
  page.replies['StSignedFeedback/GetInfo'] = { ...other, id: 802, invCode: 'QR2', feedback: '', checkStatus: 0 }
  await page.tap('保存')
  expect(page.sent('StSignedFeedback/CreateOrder')).toHaveLength(1)
  expect(page.sent('StSignedFeedback/UpdateOrder')).toMatchObject([{ id: 802 }])
})

test('a delivery opens with its own saved feedback, not with that of another delivery', async () => {
  await open({ ...row, checkStatus: 2 }, 1, {
    'StSignedFeedback/GetSignedList': {
      items: [{ ...other, id: 802, invCode: 'QR2', feedback: '外箱破损', checkStatus: 2, signedStatus: 1 }],
    },
    'StSignedFeedback/UpdateOrder': { errorCode: 0 },
  })
  await page.type('反馈内容', '已补发')
  await page.tap('保存')
  expect(page.sent('StSignedFeedback/UpdateOrder')).toMatchObject([{ id: 802, invCode: 'QR2', feedback: '已补发' }])
})

test("feedback that only the list knows shows its status, and can't be changed", async () => {
  const listed = { ...row, signedStatus: 2, checkStatus: 2 }
  await open(listed, 1, { 'StSignedFeedback/GetSignedList': { items: [listed] } })
  expect(page.text()).toContain('已驳回')
  expect(page.text()).toContain('另一批到货')
  expect(page.text()).not.toContain('反馈内容 ')
  expect(() => page.find('保存')).toThrow()
})

test.each([
  ['an answer', { errorCode: 0, data: { checkStatus: 0 } }],
  ['no answer', noConnection()],
])("new feedback that can't be read afterwards is saved only once, with %s", async (_case, answer) => {
  await open(row, 0, { 'StSignedFeedback/CreateOrder': answer })
  await page.tap('正常签收')
  page.replies['StSignedFeedback/CreateOrder'] = () => {
    page.replies['StSignedFeedback/GetSignedList'] = { items: [{ ...row, signedStatus: 1, checkStatus: 0 }] }
    return answer
  }
  await page.tap('保存')
  expect(page.text()).toContain('保存成功')
  expect(page.text()).toContain('另一批到货')
  expect(page.sent('StSignedFeedback/CreateOrder')).toHaveLength(1)
})

test("a colleague's photos stay, and feedback isn't called submitted unless it was", async () => {
  const saved = {
    ...other,
    id: 802,
    invCode: 'QR2',
    checkStatus: 0,
    signedStatus: 2,
    attachList: [{ id: 1, fileName: 'a', fileUrl: 'a.jpg' }],
  }
  await open({ ...row, checkStatus: 0 }, 1, {
    'StSignedFeedback/GetInfo': saved,
    'StSignedFeedback/UpdateOrder': { errorCode: 0 },
    'StSignedFeedback/UpdateStatus': null,
  })
  await page.type('反馈内容', '海报破了')
  page.replies['StSignedFeedback/GetInfo'] = {
    ...saved,
    attachList: [...saved.attachList, { id: 2, fileName: 'b', fileUrl: 'b.jpg' }],
  }
  await page.tap('保存')
  expect(page.sent('StSignedFeedback/UpdateOrder')).toMatchObject([
    { id: 802, feedback: '海报破了', attachList: [{ id: 1 }, { id: 2 }] },
  ])
  // The user hasn't seen the colleague's photo yet.
  await page.tap('提交', '仍然提交')
  expect([page.text().includes('还没有提交'), page.text().includes('提交成功')]).toEqual([true, false])
})

test("a colleague's earlier signature counts, and the user's unsaved comment is shown beside it", async () => {
  await open(row, 0, { 'StSignedFeedback/GetInfo': null })
  await page.tap('异常签收')
  await page.type('反馈内容', '海报破了')
  await page.tap('正常签收')
  page.replies['StSignedFeedback/GetInfo'] = { ...other, invCode: 'QR2' }
  await page.tap('保存')
  const words = [...document.querySelectorAll('textarea')].map(({ value }) => value)
  expect(words).toEqual(['齐全', '海报破了'])
  expect([page.text().includes('没有保存'), page.sent('StSignedFeedback/CreateOrder')]).toEqual([true, []])
})

test('a user is told before signing if the delivered quantity has changed meanwhile', async () => {
  const came = (inQty: number) => ({
    pagedResultDtoList: { items: [{ skuId: 1, productName: '海报', productCode: 'H1', inQty }] },
  })
  await open({ ...row, checkStatus: 0 }, 1, {
    'StSignedFeedback/GetInfo': { ...other, invCode: 'QR2', checkStatus: 0 },
    'InvOtherInManagement/GetOtherInForPrintByBillCode': came(1),
    'StSignedFeedback/Audit': null,
  })
  page.replies['InvOtherInManagement/GetOtherInForPrintByBillCode'] = came(2)
  await page.tap('提交')
  expect(page.text()).toContain('海报 1 → 2')
  expect(page.sent('StSignedFeedback/Audit')).toEqual([])
})

test("the same poster in two motifs isn't reported as a change when the user submits", async () => {
  const poster = { skuId: 1, productName: '海报', productCode: 'H1' }
  await open({ ...row, checkStatus: 0 }, 1, {
    'StSignedFeedback/GetInfo': { ...other, invCode: 'QR2', checkStatus: 0 },
    'InvOtherInManagement/GetOtherInForPrintByBillCode': {
      pagedResultDtoList: {
        items: [
          { ...poster, screenId: 41, screenName: '新年焕新', inQty: 1 },
          { ...poster, screenId: 42, screenName: '冬季羽绒', inQty: 2 },
        ],
      },
    },
    'StSignedFeedback/Audit': null,
  })
  expect(page.text()).toContain('冬季羽绒')
  await page.tap('提交')
  expect(page.text()).not.toContain('内容已有变化')
})

test('the list shows deliveries of the last two months, and signed ones of the last two weeks', async () => {
  vi.useFakeTimers({ now: new Date(2026, 3, 30, 10), toFake: ['Date'] })
  page = await openPage('pages/StoreTerminal/PropsAndMaterials/signForFeedback/signForFeedbackList', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, code: 'S11', name: '人民路店' } },
    replies: {
      'ModuleManagement/GetButtonPermission': {},
      'StSignedFeedback/GetWaitSignedList': { items: [], totalCount: 0 },
      'StSignedFeedback/GetSignedList': { items: [], totalCount: 0 },
    },
  })
  expect(page.sent('StSignedFeedback/GetWaitSignedList')).toMatchObject([
    {
      shopIds: [11],
      routeName: 'otherWarehousingReceipts',
      startTime: '2026/03/02 00:00:00',
      endTime: '2026/04/30 23:59:59',
    },
  ])
  await page.tap('已签收')
  expect(page.sent('StSignedFeedback/GetSignedList')).toMatchObject([
    { checkStatusLst: [0, 1, 3], startTime: '2026/04/16 00:00:00' },
  ])
})
