import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { forgetPriceSystem, type BillLine, type ScanRow, type SpecAnswer, type TransferHeader } from '@/bills'
import { events } from '@/platform'
import { noConnection, officeUser, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'

const service = 'InvMoveInoutManagement'
const detail = 'pages/inv/transferOutOfStock/transferOutOfStockDetail'
const all = { Create: true, Update: true, Send: true, Audit: true, Delete: true, Price: true }

const bill: Partial<TransferHeader> = {
  id: 57, billCode: 'DB57', outBillStatus: 0, createrId: officeUser.userId, hasDtl: true, ouId: 3, sBillNo: '',
  outOuId: 3, outOuName: '示范零售', outStockId: 20, outStockName: '中心仓', inOuId: 3, inOuIdName: '示范零售', inStockId: 21, inStockName: '人民路店仓',
}
const shirt: Partial<BillLine> = {
  id: 1, skuId: 100, skuCode: 'T1-M', barcode: '6900001', productId: 9, productCode: 'T1', productName: '纯棉上衣', outQty: 6, retailPrice: 129,
}
const linesOf = (items: object[]) => ({ pagedResultDtoList: { items, totalCount: items.length }, totalDto: { outQty: 6 } })

const usual: Replies = {
  'ModuleManagement/GetButtonPermission': all,
  'BasParaConfig/GetParasByCodes': [],
  'SysSystemManagement/GetAllList': [],
  [`${service}/GetResult`]: bill,
  [`${service}/GetDtlResult`]: linesOf([shirt]),
  [`${service}/GetMoveType`]: 1,
  [`${service}/CheckStock`]: [],
  [`${service}/Update`]: { id: 57 },
  [`${service}/MoveInoutCreate`]: { id: 57 },
  [`${service}/SendBatch`]: [{ status: 1 }],
  [`${service}/AuditBatch`]: [{ status: 4 }],
  'PublicManagement/SafetyInvCheck': [],
  'PublicManagement/ProhibitProdictCheck': [],
  'PublicManagement/CheckBillDetailZeroQty': { isAllZero: false, idList: [], barcodes: [] },
  'InvMoveInManagement/OutToInTransfer': true,
}

let page: Awaited<ReturnType<typeof openPage>>
const open = async (address: string, replies: Replies = {}, options: Parameters<typeof openPage>[1] = {}) =>
  (page = await openPage(`${detail}?${address}`, { ...options, replies: { ...usual, ...replies } }))
const sent = (method: string) => page.sent(`${service}/${method}`)
beforeEach(forgetPriceSystem)
afterEach(() => page.close())

const row: ScanRow = {
  skuId: 200, skuCode: 'J1-30', barcode: '6900002', productId: 8, productCode: 'J1', productName: '牛仔裤', qty: 8, retailPrice: 199,
  uniqueMgt: true, productUniqueCode: ['U1', 'U2'],
}
const short = (fields: object) => ({ ...row, id: 0, outQty: 8, invQty: 5, differenceQty: 3, ...fields })

test('a changed quantity is saved, and only then may the bill be sent', async () => {
  await open('id=57')
  await page.tap('增加')
  expect((page.find('送审') as HTMLButtonElement).disabled).toBe(true)
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([{ id: 57, outBillStatus: 0, inoutDtlUpdateList: [{ id: 1, outQty: 7, outAmount: 903 }], inoutDtlCreatList: [] }])
  expect(storage.get('refreshStatus')).toBe(true)
  await page.tap('送审')
  expect(sent('SendBatch')).toMatchObject([{ ids: [57], isBatch: false, moduleUrl: 'transferOutOfStock', checkResult: 1, checkNote: '' }])
})

test('a refused save keeps the bill as it was, with what was changed', async () => {
  await open('id=57', { [`${service}/Update`]: refused('本月已结账') })
  await page.tap('增加', '保存')
  expect(page.text()).toContain('本月已结账')
  expect(document.querySelector('input')!.value).toBe('7')
  // Looked at, to know what was refused.
  expect(sent('GetResult')).toHaveLength(2)
})

test('header, lines and parameters are asked for side by side, and fields wait for the parameters', async () => {
  let answer: (parameters: unknown[]) => void
  await open('id=57', { 'BasParaConfig/GetParasByCodes': () => new Promise<unknown[]>((resolve) => (answer = resolve)) })
  expect(['GetResult', 'GetDtlResult'].map((method) => sent(method).length)).toEqual([1, 1])
  expect(page.sent('BasParaConfig/GetParasByCodes')).toHaveLength(1)
  expect(page.text()).not.toContain('扫描')
  answer!([])
  await vi.waitFor(() => expect(page.text()).toContain('扫描'))
})

test('a new bill of a store user starts from his shop and wants the other side before anything is sent', async () => {
  const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
  await open('id=0', {}, { user: storeUser, storage: { CurrentShop } })
  expect(page.text()).toContain('人民路店仓')
  await page.tap('保存')
  expect(page.text()).toContain('请选择调入组织')
  expect(sent('MoveInoutCreate')).toEqual([])
})

test('a setting without a value leaves the default: the store chooses where its goods go', async () => {
  const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
  const codes = ['KC0025', 'KC0042', 'KC0072', 'Sys0084'].map((paraCode) => ({ paraCode, paraValue: '' }))
  await open('id=0', { 'BasParaConfig/GetParasByCodes': codes }, { user: storeUser, storage: { CurrentShop } })
  await page.tap('调入仓库')
  expect(storage.get('selectSetting')).toMatchObject({ key: 'inStock' })
})

/** Stands for the scan page: the bill is below it. */
async function scan(rows: ScanRow[]) {
  await page.stack.open('pages/scanTest/scanTest')
  events.emit('fastSave', rows)
  await page.settle()
  await page.settle()
}

test('scanned goods are saved with their codes, and only then does the scan page close', async () => {
  await open('id=57')
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  page.replies[`${service}/Update`] = refused('库存已冻结')
  await scan([row])
  expect(closed).not.toHaveBeenCalled()
  page.replies[`${service}/Update`] = { id: 57 }
  await scan([row])
  expect(closed).toHaveBeenCalledOnce()
  expect(sent('Update').at(-1)).toMatchObject({
    inoutDtlCreatList: [{ skuId: 200, moveInoutId: 57, outQty: 8, outAmount: 1592, inQty: 0, inAmount: 0 }],
    inoutUniqueCreatList: [{ moveInoutId: 57, skuId: 200, productUniqueCode: 'U1', outQty: 1, inQty: 0 }, { productUniqueCode: 'U2' }],
  })
  stop()
})

test('goods that are saved count as saved, though the bill then fails to load', async () => {
  const scans = 'unsavedScans:transferOutOfStock-57'
  const kept = { at: 1, rows: [row] }
  await open('id=57', { [`${service}/Update`]: { id: 57 } }, { storage: { [scans]: kept } })
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  // What is changed beside the scans leaves them for later.
  await page.tap('增加', '保存')
  expect(storage.get(scans)).toEqual(kept)
  page.replies[`${service}/GetResult`] = refused('忙')
  await scan([row])
  expect([closed.mock.calls.length, storage.get(scans)]).toEqual([1, undefined])
  await page.stack.back()
  expect(page.text()).toContain('重试')
  page.replies[`${service}/GetResult`] = bill
  await page.tap('重试')
  expect(page.text()).not.toContain('重试')
  stop()
})

test('scans of a reloaded page wait for the bill below it, and for what its source has left', async () => {
  await open('id=57', { [`${service}/GetResult`]: noConnection(), 'PublicManagement/SbillDateQuery': [{ skuId: 200, qty: 7 }], [`${service}/GetCheckSbill`]: [{ skuId: 200, reqQty: 9 }] })
  const question = { skuId: 200, skuCode: 'J1-30', newQty: 8 }
  expect(await events.ask('scanValidate', question)).toMatchObject({ isSuccess: false })
  await scan([row])
  expect([sent('CheckStock'), sent('MoveInoutCreate')]).toEqual([[], []])
  page.replies[`${service}/GetResult`] = { ...bill, sBillNo: 'SQ9', sBillTypeid: 11 }
  expect(await events.ask('scanValidate', question)).toMatchObject({ failedMsg: expect.stringContaining('大于剩余申请数量') })
  await scan([row])
  expect(sent('CheckStock')).toMatchObject([{ outStockId: 20 }])
})

test('of two open bills only the upper one takes what is scanned above it', async () => {
  await open('id=57')
  await page.stack.open(`${detail}?id=58`)
  await page.settle()
  page.replies[`${service}/GetResult`] = { ...bill, id: 58 }
  await scan([row])
  expect(sent('Update')).toHaveLength(1)
})

test.each([
  ['the user goes on', '继续保存', 8],
  ['the difference is adjusted', '自动调整差异', 5],
])('a shortage waits for the user: %s', async (_case, button, outQty) => {
  await open('id=57', { [`${service}/CheckStock`]: [short({})] })
  await scan([{ ...row, uniqueMgt: false, productUniqueCode: [] }])
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/stockStorageTips/stockStorageTips'))
  expect(sent('Update')).toEqual([])
  await page.tap(button)
  await vi.waitFor(() => expect(sent('Update')).toMatchObject([{ inoutDtlCreatList: [{ skuId: 200, outQty }] }]))
  expect(page.stack.top?.route).toBe(detail)
})

test('goods entered by hand survive a refusal, also when their page has closed', async () => {
  await open('id=57', { [`${service}/CheckStock`]: [short({})], [`${service}/Update`]: refused('本月已结账') })
  await page.stack.open('pages/scanTest/scanTest')
  events.emit('specSave', { add: [{ ...row, id: 0 }], modify: [], delete: [] } as unknown as SpecAnswer)
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/stockStorageTips/stockStorageTips'))
  await page.tap('继续保存')
  await vi.waitFor(() => expect(page.text()).toContain('刚才录入的商品没有保存'))
  page.replies[`${service}/Update`] = { id: 57 }
  await page.tap('重试')
  expect(sent('Update').map(({ inoutDtlCreatList }) => inoutDtlCreatList)).toMatchObject([[{ skuId: 200 }], [{ skuId: 200 }]])
  expect(page.text()).not.toContain('刚才录入的商品没有保存')
})

test('a shortage that the user leaves, and a check that fails, save nothing', async () => {
  await open('id=57', { [`${service}/CheckStock`]: [short({ id: 1, skuId: 100 })] })
  await page.tap('增加', '保存')
  await page.stack.back()
  await page.settle()
  page.replies[`${service}/CheckStock`] = refused('检查失败', 500)
  await page.tap('保存')
  expect(sent('Update')).toEqual([])
})

test('a shortage that the user leaves is not answered by what he chose before a reload', async () => {
  await open('id=57', { [`${service}/CheckStock`]: [short({})] })
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('stockStorageTipsResult', { operateType: 'continue' })
  events.emit('fastSave', [row])
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/stockStorageTips/stockStorageTips'))
  await page.stack.back(2)
  await page.settle()
  expect([page.stack.top?.route, sent('Update')]).toEqual([detail, []])
})

test('an audit asks for a word first, and an effective bill gets its receipt unless the chain counts by hand', async () => {
  await open('id=57', { [`${service}/GetResult`]: { ...bill, outBillStatus: 1 } })
  await page.tap('审核', '同意，请尽快办理', '确定')
  expect(sent('AuditBatch')).toMatchObject([{ ids: [57], checkResult: 1, checkNote: '同意，请尽快办理' }])
  expect(page.sent('InvMoveInManagement/OutToInTransfer')).toEqual([{ MoveId: '57' }])
  page.close()
  await open('id=57', {
    [`${service}/GetResult`]: { ...bill, outBillStatus: 1 },
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'KC0011', paraValue: '3' }],
  })
  await page.tap('审核', '确定')
  expect(page.sent('InvMoveInManagement/OutToInTransfer')).toEqual([])
})

test('goods that may not go out stop the sending; lines without a quantity go first, if the user agrees', async () => {
  await open('id=57', { 'PublicManagement/ProhibitProdictCheck': [{ barcode: '6900001', productCode: 'T1' }] })
  await page.tap('送审')
  expect(page.text()).toContain('以下商品是禁售商品，不允许送审')
  await page.stack.back()
  page.replies['PublicManagement/ProhibitProdictCheck'] = []
  page.replies['PublicManagement/CheckBillDetailZeroQty'] = { isAllZero: false, idList: [4], barcodes: ['6900004'] }
  await page.tap('送审', '继续送审')
  expect(sent('Update')).toMatchObject([{ inoutDtlDeleteDtoList: [4] }])
  expect(sent('SendBatch')).toHaveLength(1)
})

test('whoever may not change a bill may send it, but not adjust it by that', async () => {
  const replies = { [`${service}/CheckStock`]: [short({})], 'ModuleManagement/GetButtonPermission': { ...all, Update: false } }
  await open('id=57', replies)
  await page.tap('送审')
  await vi.waitFor(() => page.find('继续送审'))
  expect(page.text()).not.toContain('自动调整差异')
})

test('what was entered stays when the parameters are asked for again', async () => {
  await open('id=57')
  page.replies['BasParaConfig/GetParasByCodes'] = noConnection()
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('selectResult', { key: 'outStock', data: { id: 24, stockName: '华东仓', stockTypeId: 1, ouId: 5, ouId_OuName: '华东' } })
  await page.stack.back()
  await page.settle()
  page.replies['BasParaConfig/GetParasByCodes'] = []
  await page.tap('重试')
  expect(page.text()).not.toContain('重试')
  expect(document.body.textContent).toContain('华东仓')
})

/** Opens the page with the rest of the header, as the bill does. */
async function openMore() {
  const data = { ...bill, hasDtl: false, outdate: '2026-12-23T08:00:00Z' } as TransferHeader
  storage.set('setInventoryPageStorage', { data, isModifiable: true, defaParams: { systemParams: {} } })
  await page.stack.open('pages/inv/transferOutOfStock/transferOutOfStockMore')
  await page.settle()
}

test('a warehouse can be confirmed once all that follows from it has come', async () => {
  let answer: (moveType: number) => void
  await open('id=57', { [`${service}/GetMoveType`]: () => new Promise<number>((resolve) => (answer = resolve)) })
  await openMore()
  storage.set('selectResult', { key: 'outStock', data: { id: 24, stockName: '华东仓', ouId: 3, ouId_OuName: '示范零售' } })
  await page.stack.open('pages/scanTest/scanTest')
  await page.stack.back()
  await page.settle()
  expect(document.querySelector('.loading-mask')).toBeTruthy()
  answer!(2)
  await page.settle()
  expect(document.querySelector('.loading-mask')).toBeNull()
  await page.tap('确定')
  expect(document.body.textContent).toContain('华东仓')
})

test('a day can be changed, but not taken away', async () => {
  await open('id=57')
  await openMore()
  await page.tap('调出日期')
  await vi.waitFor(() => page.find('上一年'), 5000)
  expect(page.text()).not.toContain('清除')
  await page.tap('24', '确定', '保存')
  expect(sent('Update')).toMatchObject([{ outdate: new Date(new Date(new Date().setDate(24)).setHours(0, 0, 0, 0)).toISOString() }])
})

test('after a deletion that nobody answered list and bill look whether it is gone', async () => {
  const Delete = () => {
    page.replies[`${service}/GetResult`] = refused('单据不存在或已被删除')
    return noConnection()
  }
  await open('id=57', { [`${service}/Delete`]: Delete, [`${service}/GetDtlResult`]: linesOf([]) })
  await page.tap('更多', '删除', '删除')
  expect(page.text()).toContain('单据不存在或已被删除')
  expect(storage.get('refreshStatus')).toBe(true)
})

test('an empty bill that a colleague has filled meanwhile is seen before it is deleted', async () => {
  await open('id=57', { [`${service}/GetDtlResult`]: linesOf([]) })
  page.replies[`${service}/GetResult`] = { ...bill, modifiedTime: '9', modifiedBy: '王强' }
  await page.tap('更多', '删除', '删除')
  page.find('王强 刚刚修改了这张单据，现在显示的是最新内容。请核对后再操作。')
  await page.tap('确定')
  expect(sent('Delete')).toEqual([])
})

test('a save that nobody answered is not simply repeated', async () => {
  await open('id=57', { [`${service}/Update`]: noConnection() })
  page.replies[`${service}/GetResult`] = noConnection()
  await page.tap('增加', '保存')
  expect(page.text()).toContain('单据可能已经保存')
  page.replies[`${service}/GetResult`] = bill
  page.replies[`${service}/GetDtlResult`] = linesOf([{ ...shirt, outQty: 7 }])
  await page.tap('确定', '保存')
  expect([sent('GetResult').length, sent('Update').length]).toEqual([3, 1])
  page.find('刚才的修改已经保存')
})

/** The bill with eight pairs of trousers more. */
const trousers = { ...row, id: 2, outQty: 8 }
const withTrousers = (more: object = {}) => ({ ...linesOf([shirt, { ...trousers, ...more }]), totalDto: { outQty: 14 } })
const uncoded = { ...row, uniqueMgt: false, productUniqueCode: [] }

test.each([
  ['its codes are on the bill', row, withTrousers({ outIqueBasicDto: [{ id: 1, productUniqueCode: 'U1' }] }), [], 1],
  ['nothing has come on top', row, linesOf([shirt]), [], 0],
  ['as many pieces have come on top, and the clerk says they are his', uncoded, withTrousers(), ['已经保存'], 1],
  ['as many pieces have come on top, and the clerk says they are not', uncoded, withTrousers(), ['没有保存'], 0],
])('a save of scanned pieces without an answer: %s', async (_case, scanned, lines, taps, times) => {
  await open('id=57')
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  page.replies[`${service}/Update`] = noConnection()
  page.replies[`${service}/GetDtlResult`] = lines
  await scan([scanned])
  if (taps.length) page.find('牛仔裤：之前 0，现在 8，刚才录入 8')
  await page.tap(...taps)
  expect([closed.mock.calls.length, sent('Update').length]).toEqual([times, 1])
  // What isn't there is sent once somebody wants it again.
  page.replies[`${service}/Update`] = { id: 57 }
  if (!times) await scan([scanned])
  expect(sent('Update')).toHaveLength(times ? 1 : 2)
  stop()
})

test('a page that is reloaded before the answer comes looks for the pieces, and the open scan page offers them no more', async () => {
  const scans = 'unsavedScans:transferOutOfStock-57'
  const note = 'unanswered:transferOutOfStock-57'
  let noted: unknown
  const Update = () => {
    noted = storage.get(note)
    return { id: 57 }
  }
  await open('id=57', { [`${service}/Update`]: Update, [`${service}/GetDtlResult`]: linesOf([shirt]) }, { storage: { [scans]: { at: 1, rows: [row] } } })
  await scan([row])
  expect(storage.get(note)).toBeUndefined()
  // The page begins anew, as it was before the answer.
  page.stack.clear()
  storage.set(note, noted)
  storage.set(scans, { at: 1, rows: [row] })
  page.replies[`${service}/GetDtlResult`] = withTrousers({ outIqueBasicDto: [{ id: 1, productUniqueCode: 'U1' }] })
  const told = vi.fn()
  const stop = events.on('scansSaved', told)
  await page.stack.open(`${detail}?id=57`)
  await vi.waitFor(() => page.find('刚才的修改已经保存'))
  expect([storage.get(scans), told.mock.calls]).toEqual([undefined, [['transferOutOfStock-57', [row]]]])
  stop()
})

test('unsaved scans belong to one new bill: a reload leaves them, the next bill begins without', async () => {
  const scans = 'unsavedScans:transferOutOfStock-0'
  const kept = { at: 1, rows: [row] }
  storage.set(scans, kept)
  await open('id=0', {}, { storage: { 'newBill:transferOutOfStock': true, [scans]: kept } as never })
  expect(storage.get(scans)).toEqual(kept)
  page.stack.clear()
  await page.settle()
  await page.stack.open(`${detail}?id=0`)
  expect(storage.get(scans)).toBeUndefined()
})

test.each([
  ['when only the copy of a save is refused, the save counts', '已经保存', 1],
  ['another device of the same user had the same goods, and these go on top', '没有保存', 2],
])('%s', async (_case, answer, saves) => {
  await open('id=57', { [`${service}/GetResult`]: { ...bill, modifiedTime: '1' } })
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  Object.assign(page.replies, {
    [`${service}/Update`]: ({ fields }: { fields: Partial<TransferHeader> }) => (fields.modifiedTime === '2' ? { id: 57 } : refused('单据已被修改，请重新打开后再保存')),
    [`${service}/GetResult`]: { ...bill, modifiedTime: '2', modifiedBy: officeUser.userName },
    [`${service}/GetDtlResult`]: withTrousers(),
  })
  await scan([uncoded])
  await page.tap(answer)
  await vi.waitFor(() => expect([closed.mock.calls.length, sent('Update').length]).toEqual([1, saves]))
  stop()
})

test('scans go on top of what a colleague has changed meanwhile; a changed line waits for a look at it', async () => {
  await open('id=57', { [`${service}/GetResult`]: { ...bill, modifiedTime: '1' } })
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  const colleague = { ...bill, modifiedTime: '2', modifiedBy: '王强' }
  page.replies[`${service}/Update`] = ({ fields }: { fields: Partial<TransferHeader> }) => (fields.modifiedTime === '2' ? { id: 57 } : refused('单据已被王强修改'))
  page.replies[`${service}/GetResult`] = colleague
  page.replies[`${service}/GetDtlResult`] = { ...linesOf([shirt]), totalDto: { outQty: 9 } }
  await scan([row])
  expect([closed.mock.calls.length, sent('Update').length]).toEqual([1, 2])

  page.replies[`${service}/Update`] = refused('单据已被王强修改')
  page.replies[`${service}/GetResult`] = { ...colleague, modifiedTime: '3' }
  await page.stack.back()
  await page.tap('增加', '保存')
  page.find('王强 刚刚修改了这张单据，现在显示的是最新内容。请核对后重新修改。')
  await page.tap('确定')
  stop()
})

/** The page with the rest of the header has answered. */
async function editHeader() {
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('setInventoryPageBack', { remark: '易碎' } as TransferHeader)
  await page.stack.back()
  await page.settle()
}

test.each([
  ['a quantity', () => page.tap('增加')],
  ['the header', editHeader],
])('%s that was changed after a save that nobody answered does not pass for saved with it', async (_case, change) => {
  await open('id=57', { [`${service}/Update`]: noConnection() })
  page.replies[`${service}/GetResult`] = noConnection()
  await page.tap('增加', '保存', '确定')
  await change()
  page.replies[`${service}/GetResult`] = bill
  page.replies[`${service}/GetDtlResult`] = { ...linesOf([{ ...shirt, outQty: 7 }]), totalDto: { outQty: 7 } }
  await page.tap('保存')
  expect(page.text()).toContain('请核对后继续')
  expect(sent('Update')).toHaveLength(1)
})

test('before a new bill is sent a second time, the user looks for it among those of today', async () => {
  const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
  await open('id=0', {
    [`${service}/MoveInoutCreate`]: noConnection(),
    [`${service}/QueryMoveInoutData`]: { pagedResultDtoList: { items: [{ ...bill, outQty: 6, createdTime: '2026-12-23T08:00:00Z' }], totalCount: 1 } },
    'StockManagement/GetStockDetailsById': { basStockAddressBasic: [] },
  }, { user: storeUser, storage: { CurrentShop } })
  /** The select page has answered. */
  async function answerSelect(stock: object) {
    await page.stack.open('pages/scanTest/scanTest')
    storage.set('selectResult', { key: 'inStock', data: { stockTypeId: 1, ouId: 3, ouId_OuName: '示范零售', ...stock } })
    await page.stack.back()
    await page.settle()
  }
  await answerSelect({ id: 22, stockName: '解放路店仓' })
  await page.tap('保存', '确定')
  expect(storage.get('refreshStatus')).toBe(true)
  await answerSelect({ id: 23, stockName: '滨江店仓' })
  await page.tap('保存')
  expect(sent('MoveInoutCreate')).toHaveLength(1)
  expect(sent('QueryMoveInoutData')).toMatchObject([{ InStockId: [22] }])
  await page.tap('DB57')
  expect(sent('MoveInoutCreate')).toHaveLength(1)
  expect(page.stack.top?.address).toContain('id=57')
  // The warehouse that was chosen since is not on it.
  expect(page.text()).toContain('请核对后继续')
})

test('without the right nothing can be done, whatever the address says', async () => {
  await open(`id=57&buttonPermission=${encodeURIComponent(JSON.stringify(all))}`, { 'ModuleManagement/GetButtonPermission': {} })
  expect([...document.querySelectorAll('.page-foot button, .stepper')]).toEqual([])
  expect(page.text()).not.toContain('手工添加')
})

test('a bill that came back says why, and one that only a colleague may change says whose it is', async () => {
  const steps = [{ userName: '张文', checkResult: '创建' }, { userName: '李敏', checkResult: '退审：尺码不对' }]
  await open('id=57', { [`${service}/GetResult`]: { ...bill, outBillStatus: 3 }, 'AuditLog/GetAuditFlowLog': steps })
  page.find('李敏 退审：尺码不对')
  page.close()
  await open('id=57', { [`${service}/GetResult`]: { ...bill, createrId: 999, createdBy: '王强' } })
  page.find('此单由 王强 处理，只有经手人可以修改')
})
