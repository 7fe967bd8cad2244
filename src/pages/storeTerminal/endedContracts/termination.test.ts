import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, plain, type Replies, type Sent } from '#test/openPage'
import './TerminationPage.vue'

const accounts = ['DZ00005', 'DZ00006', 'DZ00007'].map((paraCode) => ({ paraCode, paraValue: `A${paraCode.at(-1)}` }))
const balance = ({ fields }: { fields: Record<string, unknown> }) =>
  plain({ successlist: [{ accAmout: fields.accountCode === 'A5' ? 20_000 : -12.5 }] })
const replies: Replies = {
  'BasParaConfig/GetParasByCodes': accounts,
  'Erp/GetAccAmoutForErp': balance,
  'SdOnDutyInquiry/GetShopOrCustomerShopActualPayamount': 99.9,
  'ShopManagement/GetAllShops': { items: [{ id: 1, shopName: '一店', adAreaIdFullName: 'A>B>C>E', shopAddress: 'D' }] },
  'CustTerminateReqManager/GetAll': { items: [], totalCount: 0 },
  'CustTerminateReqManager/Create': { id: 9 },
  'CustTerminateReqManager/Get': {
    id: 9,
    ouId: 3,
    status: 0,
    statusTValue: '未送审',
    terminateReason: '到期',
    custTerminateReqAtts: [],
  },
}
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())
const open = async (more: Replies = {}) =>
  void (page = await openPage(
    'pages/StoreTerminal/PropsAndMaterials/custCancellingApply/custCancellingApplyDetail?custId=501&customerCode=KH501&ouId=3&ouCode=DEMO&customerName=晨光',
    { replies: { ...replies, ...more } },
  ))

test("a termination is saved with the customer's balances from the ERP", async () => {
  await open()
  expect(document.body.textContent).toContain('ABCD')
  await page.type('解约原因', '到期')
  await page.tap('保存')
  expect(page.sent('Erp/GetAccAmoutForErp')).toContainEqual({
    ouId: 3,
    ouCode: 'DEMO',
    accountCode: 'A5',
    vendcustCode: 'KH501',
    isBondaAccout: 1,
  })
  expect(page.sent('CustTerminateReqManager/Create')).toMatchObject([
    {
      customerId: 501,
      cashDeposit: 20_000,
      specialPayment: -12.5,
      goodsPayment: -12.5,
      saleAmount: 99.9,
      terminateReason: '到期',
    },
  ])
})

test.each([
  [
    'a customer who never paid a deposit',
    {
      'Erp/GetAccAmoutForErp': (sent: Parameters<typeof balance>[0]) =>
        sent.fields.accountCode === 'A5' ? plain({ errmsg: '账户不存在' }) : balance(sent),
    },
    '保证金账户不存在',
    { cashDeposit: 0, specialPayment: -12.5, goodsPayment: -12.5, saleAmount: 99.9 },
  ],
  [
    'balances that are refused',
    { 'Erp/GetAccAmoutForErp': plain({ success: false, error: { message: '无权限' } }) },
    '无权限',
    { cashDeposit: 0, goodsPayment: 0, saleAmount: 99.9 },
  ],
  [
    'an account that head office has not settled',
    { 'BasParaConfig/GetParasByCodes': accounts.slice(1) },
    '未设置对应账务类别',
    { cashDeposit: 0, specialPayment: 0, goodsPayment: 0, saleAmount: 0 },
  ],
])('a contract can be ended despite %s', async (_case, more, said, amounts) => {
  await open(more)
  expect(page.text()).toContain(said)
  await page.type('解约原因', '到期')
  await page.tap('保存')
  expect(page.sent('CustTerminateReqManager/Create')).toMatchObject([amounts])
})

test("a termination can't be saved until its balances are loaded", async () => {
  await open({ 'Erp/GetAccAmoutForErp': noConnection() })
  expect(() => page.find('保存')).toThrow()
  page.replies['Erp/GetAccAmoutForErp'] = balance
  await page.tap('重试')
  expect(page.find('保存')).toBeTruthy()
})

test.each([
  ['it has arrived', '到期', 1],
  ['a colleague has written another', '转让', 2],
])(
  'an unanswered termination is looked up before it is saved again, when %s',
  async (_case, terminateReason, created) => {
    await open({
      'CustTerminateReqManager/Create': noConnection(),
      'CustTerminateReqManager/Update': { id: 9 },
      'CustTerminateReqManager/Get': { id: 9, ouId: 3, status: 0, terminateReason, custTerminateReqAtts: [] },
    })
    await page.type('解约原因', '到期')
    await page.tap('保存')
    page.replies['CustTerminateReqManager/GetAll'] = { items: [{ id: 9 }], totalCount: 1 }
    // An application that isn't found may still be on its way for two minutes.
    vi.setSystemTime(Date.now() + 121_000)
    await page.tap('保存')
    expect(page.sent('CustTerminateReqManager/Create')).toHaveLength(created)
    // The list is never requested without the filters that it always has.
    expect(page.sent('CustTerminateReqManager/GetAll')[0]).toMatchObject({ status: [0], opAreaIds: [] })
  },
)

test('a returned termination that was already corrected can be submitted', async () => {
  page = await openPage(
    'pages/StoreTerminal/PropsAndMaterials/custCancellingApply/custCancellingApplyDetail?id=9&custId=501&customerName=晨光',
    {
      replies: {
        ...replies,
        'CustTerminateReqManager/Get': { id: 9, ouId: 3, status: 3, terminateReason: '到期', custTerminateReqAtts: [] },
        'CustTerminateReqManager/Send': { succeeded: true },
      },
    },
  )
  await page.tap('提交')
  expect(page.text()).toContain('客户解约申请 晨光')
  await page.tap('确定')
  expect(page.sent('CustTerminateReqManager/Send')).toMatchObject([{ id: 9 }])
})

test("a colleague's changes to a termination are shown before it is submitted", async () => {
  const record = { id: 9, ouId: 3, status: 0, terminateReason: '到期', custTerminateReqAtts: [] }
  page = await openPage(
    'pages/StoreTerminal/PropsAndMaterials/custCancellingApply/custCancellingApplyDetail?id=9&custId=501',
    {
      replies: {
        ...replies,
        'CustTerminateReqManager/Get': record,
        'CustTerminateReqManager/Send': { succeeded: true },
      },
    },
  )
  page.replies['CustTerminateReqManager/Get'] = { ...record, terminateReason: '转让' }
  await page.tap('提交', '确定')
  expect(page.text()).toContain('解约原因 到期 → 转让')
  expect(page.sent('CustTerminateReqManager/Send')).toEqual([])
  await page.tap('仍然提交')
  expect(page.sent('CustTerminateReqManager/Send')).toHaveLength(1)
})

test('files chosen together may exceed the limit of six, but then no more can be added', async () => {
  const files = Array.from({ length: 5 }, (_, at) => ({ id: at + 1, fileName: `${at}.pdf`, fileUrl: `${at}` }))
  const record = { id: 9, ouId: 3, status: 0, terminateReason: '到期', custTerminateReqAtts: files }
  const uploaded = ({ body }: Sent) => {
    const { name } = (body as FormData).get('files') as File
    return [{ isSuccess: true, sourceFileName: name, fileKey: `new/${name}` }]
  }
  page = await openPage(
    'pages/StoreTerminal/PropsAndMaterials/custCancellingApply/custCancellingApplyDetail?id=9&custId=501',
    { replies: { ...replies, 'CustTerminateReqManager/Get': record, 'FileTransfer/Upload': uploaded } },
  )
  const add = (...names: string[]) => {
    const input = document.querySelector<HTMLInputElement>('.files-row input[type=file]')!
    Object.defineProperty(input, 'files', { value: names.map((name) => new File(['x'], name)), configurable: true })
    input.dispatchEvent(new Event('change'))
  }
  add('a.pdf', 'b.pdf', 'c.pdf')
  await vi.waitFor(() => expect(page.text().match(/PDF/g)).toHaveLength(8))
  add('d.pdf')
  await vi.waitFor(() => expect(page.text()).toContain('附件上传不超过6个'))
  expect(page.sent('FileTransfer/Upload')).toHaveLength(3)
})

test("a termination for another company's customer uses the balances of that company", async () => {
  page = await openPage('pages/StoreTerminal/PropsAndMaterials/custCancellingApply/selectOverCust', {
    replies: {
      ...replies,
      'OuManagement/GetTreeWithOuType': [
        { id: 3, ouName: '示范零售', ouCode: 'DEMO', children: [{ id: 4, ouName: '华东公司', ouCode: 'HD' }] },
      ],
      'ContactCustomerManagement/GetCustomerPage': ({ fields }: Sent) => ({
        items: [{ id: 500 + Number([fields.ouId].flat()[0]), contactName: '晨光', contactCode: 'KH', status: 1 }],
        totalCount: 1,
      }),
    },
  })
  await page.tap('筛选', '组织', '华东公司')
  await page.tap('确定')
  await page.tap('晨光')
  await vi.waitFor(() =>
    expect(page.sent('Erp/GetAccAmoutForErp')).toContainEqual(expect.objectContaining({ ouId: 4, ouCode: 'HD' })),
  )
})
