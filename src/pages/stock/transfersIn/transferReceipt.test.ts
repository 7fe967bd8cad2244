import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BillLine } from '@/bills/lines'
import type { ScanRow } from '@/bills/questions'
import { device, events } from '@/platform'
import { noConnection, openPage, plain, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import type { ReceiptHeader } from './transferReceipt'

const out = 'InvMoveInoutManagement'
const into = 'InvMoveInManagement'
const detail = 'pages/inv/transferReceipt/transferReceiptModify'
const tips = 'pages/inv/transferReceipt/transferReceiptQtyTips/transferReceiptQtyTips'
const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }

const receipt: Partial<ReceiptHeader> = {
  id: 57,
  billCode: 'DB57',
  outBillStatus: 4,
  inBillStatus: 0,
  inCreatedBy: '李敏',
  inCreaterId: storeUser.userId,
  hasDtl: true,
  outOuId: 3,
  outStockId: 20,
  outStockName: '中心仓',
  inOuId: 3,
  inStockId: 21,
  inStockName: '人民路店仓',
}
const shirt: Partial<BillLine> = {
  id: 1,
  skuId: 100,
  skuCode: 'T1-M',
  barcode: '6900001',
  productId: 9,
  productCode: 'T1',
  productName: '纯棉上衣',
  specValueName: '白 / M',
  outQty: 6,
  inQty: 5,
  retailPrice: 129,
}
const lines = `${out}/GetDtlResult`
const receivedNow = (inQty: number) => ({
  pagedResultDtoList: { items: [{ ...shirt, inQty }], totalCount: 1 },
  totalDto: { outQty: 6, inQty },
})
const usual: Replies = {
  'ModuleManagement/GetButtonPermission': { Update: true, Send: true, Audit: true, Price: true },
  'BasParaConfig/GetParasByCodes': [{ paraCode: 'KC0011', paraValue: '3' }],
  'SysSystemManagement/GetAllList': [],
  [`${out}/GetResult`]: receipt,
  [lines]: receivedNow(5),
  [`${into}/Update`]: null,
  [`${into}/MoveInSendCheck`]: [],
  [`${into}/SendBatch`]: [{ status: 1 }],
  [`${into}/AuditBatch`]: [{ status: 4 }],
  [`${into}/OutToInTransfer`]: null,
  [`${into}/OutToOutTransfer`]: null,
  'PublicManagement/SbillDateQuery': [{ skuId: 100, qty: 1 }],
}

let page: Awaited<ReturnType<typeof openPage>>
const open = async (replies: Replies = {}) =>
  (page = await openPage(`${detail}?id=57`, {
    user: storeUser,
    storage: { CurrentShop },
    replies: { ...usual, ...replies },
  }))
const sent = (method: string) => page.sent(`${into}/${method}`)
const isDisabled = (button: string) => (page.find(button) as HTMLButtonElement).disabled
beforeEach(() => {
  device.isPad = false
})
afterEach(() => page.close())

test('a missing piece stands out until it is counted; then the receipt is saved and sent', async () => {
  await open()
  expect(page.text()).toContain('少 1')
  await page.tap('增加')
  expect(page.text()).not.toContain('少')
  expect(page.text()).toContain('数量一致')
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([
    { id: 57, inoutDtlUpdateList: [{ id: 1, inQty: 6, inAmount: 774, outQty: 6 }], inoutDtlDeleteDtoList: [] },
  ])
  await page.tap('送审')
  expect(sent('SendBatch')).toMatchObject([{ ids: [57], moduleUrl: 'transferReceipt' }])
})

test.each([
  ['送审', 'SendBatch', 0],
  ['审核', 'AuditBatch', 1],
])('%s is refused while pieces are missing, and shows which', async (button, method, inBillStatus) => {
  await open({
    [`${out}/GetResult`]: { ...receipt, inBillStatus },
    [`${into}/MoveInSendCheck`]: [{ ...shirt, spec: '白 / M', remark: '易碎', uniqueMgt: true }],
  })
  await page.tap(button)
  expect(page.stack.top?.route).toBe(tips)
  for (const text of [`以下商品调入数量不等于调出数量, 无法${button}!`, '6900001', '少 1', '易碎'])
    expect(page.text()).toContain(text)
  page.replies[`${out}/UniqueDtl`] = { items: [{ productUniqueCode: 'U1' }], totalCount: 1 }
  await page.tap('调出T1-M 的唯一码')
  expect(page.sent(`${out}/UniqueDtl`)).toMatchObject([{ id: 57, isMoveIn: false, productOrSku: 'T1-M' }])
  await page.tap('关闭', '返回核对')
  expect(page.stack.top?.route).toBe(detail)
  expect([sent(method), sent('OutToOutTransfer')]).toEqual([[], []])
})

test('goods that keep a receipt from being sent are named, also in a line that was still to load', async () => {
  const coat = { ...shirt, id: 2, skuId: 200, skuCode: 'C1-M', productName: '大衣' }
  await open({
    [lines]: ({ fields }: Sent) => ({
      pagedResultDtoList: { items: [Number(fields.skipCount) ? coat : shirt], totalCount: 2 },
      totalDto: { outQty: 12, inQty: 10 },
    }),
    [`${into}/MoveInSendCheck`]: [{ ...coat, productName: undefined }],
  })
  await page.tap('送审')
  page.find('大衣')
})

test('a receipt that a colleague recounts shows its missing pieces after a refused send', async () => {
  await open({ [lines]: receivedNow(6) })
  page.find('数量一致')
  page.replies[lines] = receivedNow(2)
  page.replies[`${into}/MoveInSendCheck`] = [{ ...shirt, inQty: 2 }]
  await page.tap('送审', '返回核对')
  expect(page.text()).toContain('少 4')
  expect(page.text()).not.toContain('数量一致')
})

test("a receipt says if the user's rights failed to load, and can be changed once they are known", async () => {
  const question = 'ModuleManagement/GetButtonPermission'
  await open({ [question]: noConnection() })
  expect(page.find('重试').parentElement?.textContent).toContain('暂不能修改')
  page.replies[question] = usual[question]
  await page.tap('重试', '增加', '保存')
  expect(sent('Update')).toHaveLength(1)
})

test('a receipt that a colleague has taken on names that colleague, not the sender', async () => {
  await open({
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0084', paraValue: '1' }],
    [`${out}/GetResult`]: { ...receipt, createdBy: '张文', inCreaterId: 999 },
  })
  page.find('此单由 李敏 处理，只有经手人可以修改')
})

test('a receipt is not sent if the check before it fails', async () => {
  await open({ [`${into}/MoveInSendCheck`]: refused('检查失败') })
  await page.tap('送审')
  expect(page.text()).toContain('检查失败')
  expect([page.stack.top?.route, sent('SendBatch')]).toEqual([detail, []])
})

test('an audit of a receipt informs the sending side, and asks for a comment first', async () => {
  await open({ [`${out}/GetResult`]: { ...receipt, inBillStatus: 1 } })
  await page.tap('审核')
  expect([sent('OutToOutTransfer'), sent('AuditBatch')]).toEqual([[{ MoveId: '57' }], []])
  await page.tap('确定')
  expect(sent('AuditBatch')).toMatchObject([{ ids: [57], checkResult: 1 }])
})

test('a user who comes from the to-dos sees receipts of every date and status', async () => {
  const list = `${out}/QueryMoveInoutData`
  page = await openPage('pages/inv/toDoList/toDoList', {
    user: storeUser,
    storage: { CurrentShop },
    replies: { ...usual, [list]: { items: [], totalCount: 0 } },
  })
  await page.stack.open('/pages/inv/transferReceipt/transferReceiptList?all=true')
  await vi.waitFor(() => expect(page.sent(list)).toMatchObject([{ status: [], outDateStart: '', outDateEnd: '' }]))
})

test.each([
  ['that came filled in', { inCreatedBy: '', inCreaterId: 0 }],
  ['that somebody has saved as it came', {}],
])('a receipt %s is emptied before its goods are scanned', async (_case, taken) => {
  const lines = (inQty: number) => ({
    pagedResultDtoList: { items: [{ ...shirt, inQty }], totalCount: 1 },
    totalDto: { outQty: 6, inQty },
  })
  await open({
    [`${out}/GetResult`]: { ...receipt, ...taken },
    [`${out}/GetDtlResult`]: lines(6),
    [`${into}/RemovalsQty`]: () => {
      page.replies[`${out}/GetDtlResult`] = lines(0)
      return null
    },
  })
  const kept = 'unsavedScans:transferReceipt-57'
  storage.set(kept, { at: 1, rows: [{ ...row, qty: 1 }] })
  // The first save assigns the receipt to the user.
  page.replies[`${into}/Update`] = () => {
    page.replies[`${out}/GetResult`] = receipt
    return null
  }
  await page.tap('扫描')
  // The pieces that are still on the scan page are removed, too.
  expect(page.text()).toContain('已有 7 件，清除后按实物重新清点？')
  expect(page.find('清除并清点').classList).toContain('destroys')
  await page.tap('清除并清点')
  expect(storage.get(kept)).toBeUndefined()
  expect(sent('RemovalsQty')).toEqual([{ id: 57 }])
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
})

test('excess pieces can be scanned on a complete receipt if the chain accepts them', async () => {
  await open({
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'KC0011', paraValue: '0' }],
    [`${out}/GetDtlResult`]: {
      pagedResultDtoList: { items: [{ ...shirt, inQty: 6 }], totalCount: 1 },
      totalDto: { outQty: 6, inQty: 6 },
    },
  })
  await page.tap('扫描', '保留 6 件并累加')
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
  expect(sent('RemovalsQty')).toEqual([])
})

test('a receipt that nobody has taken on is saved before it is scanned', async () => {
  await open({ [`${out}/GetResult`]: { ...receipt, inCreatedBy: '', inCreaterId: 0 } })
  expect(isDisabled('保存')).toBe(false)
  await page.tap('送审')
  expect([page.text().includes('请先保存'), sent('SendBatch')]).toEqual([true, []])
  page.replies[`${into}/Update`] = refused('本月已结账')
  await page.tap('扫描')
  expect(page.stack.top?.route).toBe(detail)
  page.replies[`${into}/Update`] = null
  page.replies[`${out}/GetResult`] = receipt
  await page.tap('扫描')
  expect(sent('Update')).toHaveLength(2)
  expect(storage.get('fastConfig')).toMatchObject({
    outOuId: 3,
    inOuId: 3,
    isRecordableQty: true,
    inventoryStatus: [1, 2, 3, 4],
    cachedDataKey: 'transferReceipt-57',
  })
  expect(storage.get('fastConfig')).not.toHaveProperty('emitKey')
  expect(await events.ask('scanValidate', { skuId: 100, skuCode: 'T1-M', newQty: 2 })).toMatchObject({
    isSuccess: false,
  })
})

test('a scan page that was reloaded still knows what was sent', async () => {
  await open()
  const ask = (newQty: number) => events.ask('scanValidate', { skuId: 100, skuCode: 'T1-M', newQty })
  page.replies['PublicManagement/SbillDateQuery'] = noConnection()
  expect(await ask(1)).toMatchObject({ isSuccess: false })
  page.replies['PublicManagement/SbillDateQuery'] = [{ skuId: 100, qty: 1 }]
  expect([await ask(1), await ask(2)]).toMatchObject([{ recordableQty: 0 }, { isSuccess: false }])
})

test('scans on a reloaded page wait until the settings that check them are loaded', async () => {
  let answer: (parameters: object[]) => void
  await open({ 'BasParaConfig/GetParasByCodes': () => new Promise<object[]>((resolve) => (answer = resolve)) })
  const verdict = events.ask('scanValidate', { skuId: 300, skuCode: 'X1', newQty: 1 })
  await page.settle()
  answer!([{ paraCode: 'KC0011', paraValue: '3' }])
  expect(await verdict).toMatchObject({ isSuccess: false })
  expect(page.sent(`${out}/GetResult`)).toHaveLength(1)
})

/** The scan page has answered, and the receipt is seen again. */
async function answer(records: Partial<Record<'fastResult' | 'rfidResult' | 'selectBatchResult', unknown>>) {
  await page.stack.open('pages/scanTest/scanTest')
  for (const [key, record] of Object.entries(records)) storage.set(key as 'fastResult', record as ScanRow[])
  await page.stack.back()
  await page.settle()
  await page.settle()
}
const row = {
  skuId: 100,
  skuCode: 'T1-M',
  barcode: '6900001',
  qty: 2,
  retailPrice: 129,
  batchNo: 'B1',
  productUniqueCode: ['U1', 'U2'],
}

test('leftover scans of another bill are not added to a receipt that is opened later', async () => {
  page = await openPage(`${detail}?id=57`, {
    user: storeUser,
    storage: { CurrentShop, fastResult: [row as unknown as ScanRow] },
    replies: usual,
  })
  await page.settle()
  expect([sent('Update'), storage.get('fastResult')]).toEqual([[], undefined])
})

test('scanned pieces are saved with their codes on the receiving side', async () => {
  await open()
  await answer({ fastResult: [row, { ...row, skuId: 200, qty: 1, productUniqueCode: ['U3'] }] })
  expect(sent('Update')).toMatchObject([
    {
      inoutDtlCreatList: [
        { skuId: 100, moveInoutId: 57, inQty: 2, inAmount: 258, inBatchNo: 'B1', batchNo: '' },
        { skuId: 200 },
      ],
      inoutUniqueCreatList: [
        { moveInoutId: 57, skuId: 100, productUniqueCode: 'U1', outQty: 0, inQty: 1 },
        { skuId: 100, productUniqueCode: 'U2' },
        { skuId: 200, productUniqueCode: 'U3' },
      ],
    },
  ])
})

test.each([
  ['as the service names them', 55, 4],
  ['without the pieces there', 0, 5],
])('a batch whose line is far down in a long receipt isn’t received twice: chosen %s', async (_case, billId, inQty) => {
  const cream = { ...shirt, batchNo: 'A', inQty: 0 }
  const further = { ...cream, id: 55, batchNo: 'B', inQty: 4 }
  const linesOf = (items: object[]) => ({ pagedResultDtoList: { items, totalCount: 60 }, totalDto: { inQty: 4 } })
  await open({
    [`${out}/GetDtlResult`]: ({ fields }: Sent) => linesOf(fields.productOrSku ? [cream, further] : [cream]),
  })
  const chosen = [
    { billId: 1, skuId: 100, batchNo: 'A', nowQty: 2 },
    { billId, skuId: 100, batchNo: 'B', nowQty: billId ? 4 : 1 },
  ]
  await answer({ selectBatchResult: { data: chosen, modifyItem: cream } })
  expect(sent('Update')).toMatchObject([
    {
      inoutDtlCreatList: [],
      inoutDtlUpdateList: [
        { id: 1, inQty: 2 },
        { id: 55, inQty },
      ],
    },
  ])
})

test("a sent piece doesn't count as received when a colleague has received another one", async () => {
  const codes = ['U1', 'U2'].map((productUniqueCode, at) => ({ id: at + 1, productUniqueCode }))
  const coats = { ...shirt, uniqueMgt: true, outQty: 2, inQty: 1, outIqueBasicDto: codes }
  const onReceipt = { pagedResultDtoList: { items: [coats], totalCount: 1 }, totalDto: { outQty: 2, inQty: 1 } }
  await open({
    [`${out}/GetDtlResult`]: onReceipt,
    'PublicManagement/billDateQuery': [{ uniqueCode: 'U1' }],
    [`${into}/Update`]: ({ fields }: Sent) =>
      JSON.stringify(fields.inoutUniqueCreatList).includes('U1') ? refused('唯一码 U1 已在单据中') : null,
  })
  const withoutCodes = vi.fn()
  const stop = events.on('withoutCodes', withoutCodes)
  await answer({ fastResult: [row] })
  expect(withoutCodes).toHaveBeenCalledWith(['U1'])
  stop()
})

test('RFID tags that were already received or never sent are not added to the receipt', async () => {
  await open({
    'BasParaConfig/GetParasByCodes': ['Sys0025', 'Sys0026'].map((paraCode) => ({ paraCode, paraValue: '1' })),
    'PublicManagement/billDateQuery': [{ uniqueCode: 'U1' }, { uniqueCode: 'U3' }],
    [`${out}/UniqueDtl`]: { items: ['U1', 'U2', 'U3'].map((productUniqueCode) => ({ productUniqueCode })) },
  })
  const read = { ...row, qty: 3, productUniqueCode: ['U1', 'U2', 'ON-SHELF'] }
  const taken = vi.fn()
  events.on('fastSaveEnd', taken)
  const handOver = async () => {
    events.emit('rfidSave', [read, { ...row, skuId: 200, qty: 1, productUniqueCode: ['U3'] }])
    await page.settle()
    await page.settle()
  }
  const known = page.replies[`${out}/UniqueDtl`]
  page.replies[`${out}/UniqueDtl`] = noConnection()
  await handOver()
  expect([taken.mock.calls.length, sent('Update')]).toEqual([0, []])
  page.replies[`${out}/UniqueDtl`] = known
  await handOver()
  expect(taken).toHaveBeenCalledOnce()
  page.find('1 个标签不在调出单中，没有计入')
  expect(sent('Update')).toMatchObject([
    { inoutDtlCreatList: [{ skuId: 100, inQty: 1 }], inoutUniqueCreatList: [{ productUniqueCode: 'U2' }] },
  ])
  expect(sent('Update')[0].inoutDtlCreatList).toHaveLength(1)
})

test('everything can be received as it was sent, unless lines have changes that are not saved', async () => {
  const asked = () => document.querySelector('.dialog-mask p')?.textContent
  await open({ [lines]: receivedNow(0) })
  await page.tap('按调出数量收货')
  expect(asked()).toBe('确认调入数量获取调出数量？')
  page.close()
  // Once something has been counted, the button is only in the menu, because it would replace the count.
  await open()
  expect(page.text()).not.toContain('按调出数量收货')
  await page.tap('更多', '按调出数量收货')
  expect(asked()).toBe('确认调入数量获取调出数量？\n已有的 5 件会被替换。')
  await page.tap('确定')
  expect(sent('OutToInTransfer')).toEqual([{ moveId: '57' }])
  await page.tap('减少', '更多', '按调出数量收货')
  expect(page.text()).toContain('请先保存修改的明细数据！')
  expect(sent('OutToInTransfer')).toHaveLength(1)
})

test.each([['更多', '按调出数量收货', '确定'], ['送审']])(
  "a receipt that fails to load after %s can't be edited until it is loaded",
  async (...taps) => {
    // The request gets no answer: it is unknown whether it was done.
    await open({ [`${into}/OutToInTransfer`]: noConnection() })
    page.replies[`${out}/GetResult`] = noConnection()
    await page.tap(...taps, '重试')
    expect(document.querySelector('.stepper')).toBeNull()
    page.replies[`${out}/GetResult`] = receipt
    await page.tap('重试', '增加')
  },
)

test("a receipt with unsaved changes can't be printed until it is saved", async () => {
  await open({
    // The receipt isn't assigned to a user yet, which doesn't count as a change.
    [`${out}/GetResult`]: { ...receipt, inCreatedBy: '' },
    'ModuleManagement/GetButtonPermission': { Update: true, Print: true },
    'SdPosConfig/getInfo': { items: [{ printerType: 4, posIp: '10.0.0.5' }] },
    [`${into}/Print`]: [],
  })
  await page.tap('更多', '打印')
  expect(sent('Print')).toHaveLength(1)
  await page.tap('增加', '更多', '打印')
  expect([page.text().includes('请先保存!'), sent('Print').length]).toEqual([true, 1])
})

test('a quantity entered for a whole product applies only once it is confirmed', async () => {
  await open()
  await page.tap('纯棉上衣')
  const add = () => document.querySelector<HTMLElement>('.product-count [aria-label="增加"]')!.click()
  add()
  await page.tap('关闭')
  expect(isDisabled('保存')).toBe(true)
  await page.tap('纯棉上衣')
  add()
  await page.tap('确认', '保存')
  expect(sent('Update')).toMatchObject([{ inoutDtlUpdateList: [{ id: 1, inQty: 6 }] }])
})

test('a product count includes sizes on later lines, and allows typing where pieces have no codes', async () => {
  const coat = (id: number, inQty: number) => ({
    ...shirt,
    id,
    skuId: 99 + id,
    skuCode: `T1-${id}`,
    uniqueMgt: true,
    inQty,
  })
  await open({
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0025', paraValue: '1' }],
    [`${out}/GetDtlResult`]: ({ fields }: Sent) => ({
      pagedResultDtoList: { items: Number(fields.skipCount) ? [coat(2, 0), coat(3, 4)] : [coat(1, 2)], totalCount: 3 },
      totalDto: { outQty: 18, inQty: 6 },
    }),
    'PublicManagement/billDateQuery': ({ body }: Sent) =>
      (body as { skuIds: number[] }).skuIds.includes(102) ? [{ uniqueCode: 'U1' }] : [],
  })
  await page.tap('T1')
  await vi.waitFor(() => page.find('T1-3'))
  const steppers = [...document.querySelectorAll<HTMLInputElement>('.product-count input')]
  expect(steppers.map(({ disabled }) => disabled)).toEqual([false, false, true])
})

test('a store sees only receipts for its own warehouse, by status', async () => {
  const query = `${out}/QueryMoveInoutData`
  const rows = [{ ...receipt, inBillStatusName: '未送审', outQty: 1234, inQty: 5 }]
  page = await openPage('pages/inv/transferReceipt/transferReceiptList', {
    user: storeUser,
    storage: { CurrentShop },
    replies: { ...usual, [query]: { pagedResultDtoList: { items: rows, totalCount: 1 } } },
  })
  const own = { isInType: true, inOuId: [3], inStockId: [21], TerminalType: 2 }
  expect(page.sent(query).at(-1)).toMatchObject({ ...own, status: [0] })
  expect(page.text()).toContain('1,234')
  await page.tap('筛选', '调入仓库')
  expect(page.stack.top?.route).toBe('pages/inv/transferReceipt/transferReceiptList')
  await page.tap('重置', '确定', '全部')
  expect(page.sent(query).at(-1)).toMatchObject({ ...own, status: [] })
  await page.tap('DB57')
  expect(page.stack.top?.address).toBe(`${detail}?id=57`)
})

test('查看更早 finds older receipts that still wait, without those already received', async () => {
  const query = `${out}/QueryMoveInoutData`
  page = await openPage('pages/inv/transferReceipt/transferReceiptList', {
    user: storeUser,
    storage: { CurrentShop },
    replies: { ...usual, [query]: { pagedResultDtoList: { items: [], totalCount: 0 } } },
  })
  await vi.waitFor(() => expect(page.text()).toContain('查看更早'))
  await page.tap('查看更早')
  expect(page.sent(query).at(-1)).toMatchObject({ status: [0], outDateStart: '' })
})

const batch = (batchNo: string, inQty: number) => ({ ...shirt, batchNo, outQty: 5, inQty })
const wrongSize = { ...shirt, id: 2, skuId: 101, skuCode: 'T1-L', outQty: 0, inQty: 1 }
test.each([
  ['a wrong size came', [shirt, wrongSize], '多收的不能入库'],
  ['the pieces came in another batch, but for one', [batch('A', 0), batch('B', 9)], '确实少收时'],
])('a receipt that differs from what was sent tells the user what to do when %s', async (_case, differing, advice) => {
  const menu = [{ moduleCode: 'shop', childNodes: [{ moduleCode: 'inboundScanningForShopTools' }] }]
  await open({ 'ModuleManagement/GetModulesTree': plain(menu), [`${into}/MoveInSendCheck`]: differing })
  await page.tap('送审')
  expect(page.text()).toContain(advice)
  expect(page.text().includes('打开调拨入库扫描')).toBe(advice === '确实少收时')
})

test.each([true, false])(
  'a receipt with a missing piece offers the scan page that can close it, if the user has it: %s',
  async (scans) => {
    const menu = [{ moduleCode: 'shop', childNodes: scans ? [{ moduleCode: 'inboundScanningForShopTools' }] : [] }]
    await open({ 'ModuleManagement/GetModulesTree': plain(menu), [`${into}/MoveInSendCheck`]: [shirt] })
    await page.tap('送审')
    expect(page.text()).toContain('确实少收时')
    expect(page.text().includes('打开调拨入库扫描')).toBe(scans)
    if (!scans) return
    await page.tap('打开调拨入库扫描')
    await vi.waitFor(() => expect(page.stack.top?.route).toMatch(/transferStockInScanDetail$/))
    expect(page.stack.top!.address).toMatch(/id=57&billCode=DB57.*stockId=21/)
    // A booking on the scan page is shown on the receipt.
    await page.stack.back()
    page.replies[`${out}/GetResult`] = { ...receipt, inBillStatus: 4 }
    events.emit('billChanged', { id: 57, kind: { pageKey: 'transferReceipt' } })
    await vi.waitFor(() => page.find('已生效'))
  },
)

test.each([
  ['with their codes', ['U1', 'U2', 'U3', 'U4', 'U5', 'U6'], false],
  ['by number alone', [], true],
])(
  'a piece with an unknown code is taken only if others were sent without codes, here %s: %s',
  async (_how, codes, isTaken) => {
    await open({
      // The chain has no setting that such goods can only be scanned.
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0025', paraValue: '1' }],
      [`${out}/UniqueDtl`]: { items: codes.map((productUniqueCode) => ({ productUniqueCode })) },
    })
    await page.tap('扫描')
    const piece = { skuId: 100, skuCode: 'T1-M', productUniqueCode: 'U9', newQty: 1 }
    const answer = await events.ask('scanValidate', piece)
    expect(answer?.isSuccess !== false).toBe(isTaken)
  },
)

test("a piece with a code gets an answer even if the codes that were sent can't be loaded", async () => {
  await open({ [`${out}/UniqueDtl`]: noConnection() })
  await page.tap('扫描')
  const piece = { skuId: 100, skuCode: 'T1-M', productUniqueCode: 'U9', newQty: 1 }
  expect(await events.ask('scanValidate', piece)).toMatchObject({ isSuccess: false })
})

test('a removed code that has no id is deleted by the code itself', async () => {
  await open({
    'BasParaConfig/GetParasByCodes': ['Sys0025', 'Sys0026'].map((paraCode) => ({ paraCode, paraValue: '1' })),
    [lines]: { pagedResultDtoList: { items: [{ ...shirt, uniqueMgt: true }], totalCount: 1 } },
    [`${out}/UniqueDtl`]: { items: [{ productUniqueCode: 'U1' }, { productUniqueCode: 'U2' }], totalCount: 2 },
  })
  await page.tap('调入T1-M 的唯一码', '删除 U1', '关闭', '保存')
  expect(sent('Update')).toMatchObject([{ inoutUniqueDeleteDtoList: [{ skuId: 100, productUniqueCode: 'U1' }] }])
})
