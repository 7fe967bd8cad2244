import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { GET_SYSTEM_PARAM } from '@/api'
import { forgetPriceSystem, type ScanRow, type SpecRow } from '@/bills'
import { addLinesFromOffice, deleteInformation, insertSql, insertSqlBatch, selectInformation, setSubmitFlag, tableSchemas, type TableName } from '@/localdb'
import { device, events } from '@/platform'
import { useLocalDatabase } from '#test/localDatabase'
import { noConnection, officeUser, openPage, refused, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import { newHeader } from '../order'

const { disk, driver } = useLocalDatabase()
const service = 'InvStockcountManagement'
const route = 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'
const header = {
  id: 7, billCode: 'PD7', firstCheckStatus: 0, createrId: officeUser.userId, ouId: 3, ouName: '示范零售', stockId: 21, stockName: '人民路店仓',
  firstCounter: '张文', firstCountDate: '2026-12-23T00:00:00.000Z', invTime: '2026-12-23T00:00:00.000Z', scopeId: 3, scopeName: '实盘商品', zoning: false,
}
const rights = { Create: true, Update: true, Delete: true, DeleteDtl: true, Send: true, AntiSend: true, Audit: true, bookQty: true }
const backEndLines = (items: { firstQty?: unknown; [field: string]: unknown }[]) => ({
  pagedResultDtoList: { items, totalCount: items.length }, totalDto: { firstQty: items.reduce((sum, { firstQty }) => sum + Number(firstQty ?? 0), 0) },
})

const usual: Replies = {
  'ModuleManagement/GetButtonPermission': rights,
  'BasParaConfig/GetParasByCodes': [],
  'SysSystemManagement/GetAllList': [],
  'InvAddLogManagement/AddInvLogList': null,
  'ShopManagement/GetAllForSelect': { items: [] },
  [`${service}/Get`]: header,
  [`${service}/AppUpdate`]: null,
  [`${service}/Paging`]: { pagedResultDtoList: { items: [], totalCount: 0 } },
  [`${service}/PagingZoning`]: { pagedResultDtoList: { items: [], totalCount: 0 } },
  [`${service}/Send`]: null,
}

const lineOf = (skuId: number, firstQty: unknown, more = {}) => ({
  billCode: 'PD7', locationCode: '', skuId, skuCode: `S${skuId}`, barcode: `69${skuId}`, productId: 1, productCode: 'P1', productName: '上衣',
  specName: '白,M', retailPrice: 10, firstQty, invQty: 1, firstDiffQty: Number(firstQty) - 1, batchNo: '', lotMgt: false, uniqueMgt: false, productUniqueCode: '', ...more,
})

let page: Awaited<ReturnType<typeof openPage>>
const sent = (method: string) => page.sent(`${service}/${method}`) as Record<string, unknown>[]
async function open(replies: Replies = {}, address = 'id=7&billCode=PD7&type=1') {
  page = await openPage(`${route}?${address}`, { replies: { ...usual, ...replies }, storage: { userName: '张文', deviceId: 'D1' } })
  await vi.waitFor(() => page.find(address.includes('id=0') ? '保存' : '提交'))
}
/** The database answers in its own time. */
const settled = (check: () => unknown) => vi.waitFor(async () => void (await check()), { timeout: 10_000 })

beforeEach(async () => {
  device.isPad = false
  forgetPriceSystem()
  disk.limit = Infinity
  for (const table of Object.keys(tableSchemas).filter((name) => name.startsWith('stocktaking')) as TableName[]) await deleteInformation(table)
})
afterEach(() => page.close())

const stored = async (...fields: string[]) =>
  (await selectInformation('stocktakingDetail')).map((row) => fields.map((field) => (row as unknown as Record<string, unknown>)[field]))
const isSubmitted = async () => (await selectInformation('stocktakingSubmitRecord')).length > 0

/** Another page has been open above the order, and has left its answer. */
async function comeBackWith(answer: () => void) {
  await page.stack.open('pages/scanTest/scanTest')
  answer()
  await page.stack.back()
  await page.settle()
}

test('a submission that failed in the middle is finished first, with the same pages, whatever is counted meanwhile', async () => {
  await insertSqlBatch('stocktakingDetail', Array.from({ length: 1001 }, (_, index) => lineOf(index + 1, 2)))
  await open()
  page.replies[`${service}/AppUpdate`] = () => (sent('AppUpdate').length === 2 ? noConnection() : null)
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find('上次提交中断，已提交 1/3 页'))
  expect(await isSubmitted()).toBe(false)

  await page.tap('增加')
  await settled(async () => expect(await selectInformation('stocktakingDetail', { firstQty: 3 })).toHaveLength(1))
  await page.tap('继续')
  await settled(() => page.find('提交已完成。提交的数据之后又有变化，请再次提交。'))
  const pages = sent('AppUpdate').map(({ currentPage, pages, requestSign, dtlCreateDtoList }) => ({ currentPage, pages, requestSign, lines: dtlCreateDtoList as object[] }))
  expect(pages.map(({ currentPage, lines }) => [currentPage, lines.length])).toEqual([[1, 500], [2, 500], [2, 500], [3, 1]])
  expect(pages[2]).toEqual(pages[1])
  expect(new Set(pages.map((one) => one.requestSign)).size).toBe(1)
  expect(await isSubmitted()).toBe(false)

  // What is added now is the piece that has come since.
  page.replies[`${service}/Paging`] = backEndLines(Array.from({ length: 1001 }, (_, index) => lineOf(index + 1, 2)))
  await page.tap('确定')
  await settled(() => page.find('请选择数据提交模式!'))
  await page.tap('确定')
  await settled(() => page.find('提交(追加)成功'))
  const added = sent('AppUpdate').slice(4).flatMap(({ dtlCreateDtoList }) => dtlCreateDtoList as { firstQty: number }[])
  expect(added.reduce((sum, { firstQty }) => sum + firstQty, 0)).toBe(1)

  // A number that has become smaller can't be added.
  await page.tap('减少', '减少', '提交', '确定')
  await settled(() => page.find('1 款的数量比上次提交时少了 2 件。追加只会增加，它们会保持上次提交的数量；要改少，请用覆盖。'))
  await page.tap('取消')
})

test('before colleagues\' pieces are replaced, the user reads how many', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 2), lineOf(2, 0)])
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 6)]) })
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('同事已经提交了其中 1 款，共 6 件。覆盖会用本机的数量替换它们；要加在一起，请用追加。'))
  await page.tap('取消')
  expect(sent('AppUpdate')).toEqual([])
})

test('who has submitted pieces that are no longer on the order hears of it before he sends it or adds to it', async () => {
  await addLinesFromOffice('PD7', [lineOf(1, 2), lineOf(2, 4)])
  // A colleague has loaded the goods anew, and counted the second.
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 5)]) })
  await setSubmitFlag('PD7', true)
  await page.tap('送审')
  await settled(() => page.find('本机提交过的 1 款 2 件已不在单据里，可能有人重新加载了商品，或覆盖了它们。'))
  await page.tap('返回盘点', '提交', '追加', '确定')
  await settled(() => page.find('本机提交过的 1 款 2 件已不在单据里，可能有人重新加载了商品，或覆盖了它们。追加只加上新的数量；要恢复本机的数量，请用覆盖。'))
  await page.tap('取消')
  expect([sent('Send'), sent('AppUpdate')]).toEqual([[], []])
})

test('before the goods are loaded anew, the user reads how much has been submitted', async () => {
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 5)]) })
  await page.tap('更多', '加载商品')
  await settled(() => page.find('各设备已提交的 5 件盘点数据会被清除，包括同事的。'))
  await page.tap('取消')
  expect(sent('AppAddAllSkuUpdate')).toEqual([])
})

test('what came from the back end is neither added once more nor taken for unsent, and a line deleted since is replaced knowingly', async () => {
  await addLinesFromOffice('PD7', [lineOf(1, 2), lineOf(2, 4)])
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 3), lineOf(2, 9)]) })
  await page.tap('增加')
  await settled(async () => expect(await stored('firstQty')).toEqual([[2], [5]]))
  await page.tap('送审')
  await settled(() => page.find('本机有 1 件盘点数据没有提交。'))
  await page.tap('返回盘点', '提交', '追加', '确定')
  await settled(async () => expect(await isSubmitted()).toBe(true))
  expect(sent('AppUpdate')).toMatchObject([{ dtlCreateDtoList: [{ firstQty: 0 }, { firstQty: 1 }] }])

  // Colleagues have added to it, and it came once more.
  await addLinesFromOffice('PD7', [lineOf(1, 3), lineOf(2, 9)], 'outsideZones')
  await page.tap('送审')
  await settled(() => expect(sent('Send')).toHaveLength(1))

  await deleteInformation('stocktakingDetail', { skuId: 2 })
  page.replies[`${service}/Paging`] = backEndLines([lineOf(1, 3), lineOf(2, 11)])
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('同事已经提交了其中 1 款，共 2 件。覆盖会用本机的数量替换它们；要加在一起，请用追加。'))
  await page.tap('取消')
})

test('an order is sent on from a device that has counted nothing of it, which shows what the others have submitted', async () => {
  page = await openPage(`${route}?id=7&billCode=PD7&type=1`, { replies: { ...usual, [`${service}/Paging`]: backEndLines([{ ...lineOf(1, 6), invQty: 6 }, { ...lineOf(2, 0), invQty: 4 }]) } })
  await settled(() => page.find('各设备已提交的盘点数据'))
  await page.tap('送审')
  await settled(() => page.find('有库存的商品中，1 款 4 件还没有盘点数据，可能还在同事的设备上。单据生效后它们的库存会变为 0。'))
  expect(sent('Send')).toEqual([])
  await page.tap('仍然送审')
  await settled(() => expect(sent('Send')).toHaveLength(1))
})

test('a zone that was left out of the submission is named before the order is sent', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 4, { locationCode: 'A' }), lineOf(2, 5, { locationCode: 'B' })])
  await insertSql('stocktakingZoneRecord', ['A', 'B'].map((locationCode) => ({ billCode: 'PD7', locationCode, selected: locationCode === 'A' ? 1 : 0, frozen: 0 })))
  await open({ [`${service}/Get`]: { ...header, zoning: true } })
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('冻结成功'))
  await page.tap('送审')
  await settled(() => page.find('本机有 5 件盘点数据没有提交。所在分区: B'))
  await page.tap('返回盘点')
  expect(sent('Send')).toEqual([])
})

test('a submission that is refused for good is given up, and the counts stay', async () => {
  await insertSqlBatch('stocktakingDetail', Array.from({ length: 501 }, (_, index) => lineOf(index + 1, 2)))
  await open()
  page.replies[`${service}/AppUpdate`] = ({ fields }: { fields: { currentPage: number } }) => (fields.currentPage === 2 ? refused('商品已停用') : null)
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('继续'))
  await page.tap('继续')
  await settled(() => page.find('上次中断的提交无法继续。放弃它，按现在的盘点数据重新提交吗？盘点数据不会丢失。'))
  page.replies[`${service}/AppUpdate`] = null
  await page.tap('确定')
  await settled(() => page.find('请选择数据提交模式!'))
  await page.tap('确定')
  await settled(() => page.find('提交(覆盖)成功'))
  expect(sent('AppUpdate').map(({ currentPage, isDeleteDtlBySku }) => [currentPage, isDeleteDtlBySku])).toEqual([[1, true], [2, true], [2, true], [1, true], [2, true]])
  expect(await stored('firstQty')).toHaveLength(501)
  page.replies[`${service}/Paging`] = backEndLines(Array.from({ length: 501 }, (_, index) => lineOf(index + 1, 2)))
  await page.tap('送审')
  await settled(() => expect(sent('Send')).toMatchObject([{ ids: [7], checkResult: 1, moduleUrl: 'stocktakingOrder' }]))
})

test('zones are sent under the name of the device, and are frozen here once all of them have arrived', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 4, { locationCode: 'A' }), lineOf(2, 5, { locationCode: 'B' }), lineOf(3, 9)])
  await insertSql('stocktakingZoneRecord', ['A', 'B'].map((locationCode) => ({ billCode: 'PD7', locationCode, selected: locationCode === 'A' ? 1 : 0, frozen: 0 })))
  await open({ [`${service}/Get`]: { ...header, zoning: true }, [`${service}/AppUpdate`]: refused('分区 A-D1 已冻结') })
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('分区 A 已冻结'))
  page.replies[`${service}/AppUpdate`] = null
  await page.tap('提交', '确定')
  await settled(() => page.find('冻结成功'))
  expect(sent('AppUpdate').at(-1)).toMatchObject({
    isUpdateByZoning: true, isUpdateDeleteLocationCode: ['A-D1'], dtlCreateDtoList: [],
    zoningCreateDtoList: [{ skuId: 1, firstQty: 4, locationCode: 'A-D1', zoningName: 'A', firstLockingStatus: 1, firstLockingPersonnel: '张文' }],
  })
  expect(await stored('locationCode', 'firstLockingStatus')).toEqual([['A', 1], ['B', null], ['', null]])
  expect((await selectInformation('stocktakingZoneRecord')).map(({ locationCode, frozen }) => [locationCode, frozen])).toEqual([['A', 1], ['B', 0]])

  // What is frozen isn't sent again.
  const before = sent('AppUpdate').length
  await page.tap('提交')
  await settled(() => page.find('勾选的分区都已冻结，无需再次提交。要修改请先解冻'))
  expect(sent('AppUpdate')).toHaveLength(before)
})

test('a quantity that is none stops the submission before anything is sent, and names its line', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 0), lineOf(2, '')])
  await open()
  await page.tap('提交')
  await settled(() => page.find('条码: 692 数量异常，请先检查。'))
  await page.tap('确定')
  expect(sent('AppUpdate')).toEqual([])
})

test('a line without its batch stops a submission by lines and is named, but not one of zones', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 2, { lotMgt: true }), lineOf(1, 2, { lotMgt: true, locationCode: 'A' })])
  await insertSql('stocktakingZoneRecord', { billCode: 'PD7', locationCode: 'A', selected: 1, frozen: 0 })
  await open()
  await page.tap('提交')
  await settled(() => page.find('条码: 691 批次不能为空'))
  page.close()
  await open({ [`${service}/Get`]: { ...header, zoning: true } })
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('冻结成功'))
})

test('chosen batches find their lines also below the shown ones, and take the place of the line without a batch', async () => {
  const batch = { lotMgt: true }
  await insertSql('stocktakingDetail', [
    lineOf(1, 3, batch), ...Array.from({ length: 30 }, (_, index) => lineOf(index + 10, 1)), lineOf(1, 5, { ...batch, batchNo: 'B9' }),
  ])
  await setSubmitFlag('PD7', true)
  await open()
  const chosen = (batchNo: string, nowQty: number) => ({ billId: 0, skuId: 1, batchNo, nowQty, qty: 2, productionDate: '', expirationDate: '' })
  await comeBackWith(() => storage.set('selectBatchResult', { data: [chosen('B9', 8), chosen('B1', 4)], modifyItem: { ...lineOf(1, 3, batch), id: 0, retailPrice: 10 } as never }))
  await settled(async () => expect((await selectInformation('stocktakingDetail', { skuId: 1 })).map((row) => [row.batchNo, row.firstQty])).toEqual([['B9', 8], ['B1', 4]]))
  expect(await isSubmitted()).toBe(false)
})

const goods = (skuId: number, qty: number, more = {}) => ({ ...lineOf(skuId, 0), productUniqueCode: [], id: 0, qty, brandId: 1, categoryId: 1, ...more }) as unknown as SpecRow

test('goods outside the order\'s brand end the recording; what came before them counts, and is to be submitted again', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await setSubmitFlag('PD7', true)
  await open({ [`${service}/Get`]: { ...header, brandId: 1 } })
  await comeBackWith(() => storage.set('specResult', { add: [goods(1, 2), goods(2, 1, { brandId: 8 }), goods(3, 1)], modify: [], delete: [] }))
  await settled(() => page.find('新增的商品品牌不属于当前单据限定的品牌!'))
  await settled(async () => expect(await stored('skuId', 'firstQty', 'firstDiffQty')).toEqual([[1, 5, 4]]))
  expect(await isSubmitted()).toBe(false)
})

test('what is scanned before the first save joins the goods that come with it', async () => {
  const reply = { id: 7, billCode: 'PD7' }
  await open({ [`${service}/Create`]: noConnection(), [`${service}/QueryData`]: { items: [] }, [`${service}/AppAddAllSkuUpdate`]: null, [`${service}/Paging`]: backEndLines([{ ...lineOf(1, 0), spec: '白,M' }, lineOf(2, 0)]) }, 'id=0&type=1')
  const scanned = { ...lineOf(1, 3), productUniqueCode: [] } as unknown as ScanRow
  // The header as its user fills it.
  await comeBackWith(() => storage.set('setMainDataBack', { ...newHeader(), ...header, id: 0, billCode: '', firstCheckStatus: '' }))
  await comeBackWith(() => storage.set('fastResult', [scanned]))
  await settled(() => page.find('有 3 件还没有记入明细'))
  await page.tap('确定')
  page.replies[`${service}/Create`] = reply
  await page.tap('重试')
  await settled(async () => expect(await stored('skuId', 'firstQty')).toEqual([[1, 3], [2, 0]]))
  expect(sent('Create').at(-1)).toMatchObject({ stockId: 21, isNotLoadSku: true, dtlCreateDtoList: [] })
  expect(page.text()).not.toContain('还没有记入')
})

test('goods that come back to an order that could not be loaded again, as after a reload, are counted for it', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  page = await openPage('pages/scanTest/scanTest', { replies: { ...usual, [`${service}/Get`]: noConnection() }, storage: { deviceId: 'D1' } })
  await page.stack.open(`${route}?id=7&billCode=PD7&type=1`)
  await settled(() => page.find('单据未能完整加载，暂不能修改'))
  page.replies[`${service}/Get`] = header
  await comeBackWith(() => storage.set('specResult', { add: [goods(1, 2)], modify: [], delete: [] }))
  await settled(async () => expect(await stored('billCode', 'firstQty')).toEqual([['PD7', 5]]))
})

test('pieces that had to wait for room come on top of what was changed by hand meanwhile', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await open()
  vi.spyOn(console, 'error').mockReturnValue()
  disk.limit = 0
  await comeBackWith(() => storage.set('specResult', { add: [goods(1, 2)], modify: [], delete: [] }))
  await settled(() => page.find('有 2 件还没有记入明细'))
  await page.tap('增加')
  await settled(() => page.find('有修改没有保存到本机'))
  disk.limit = Infinity
  // That of the pieces.
  await page.tap('重试')
  await settled(async () => expect(await stored('firstQty')).toEqual([[6]]))
})

test('what could not be recorded outlives a reload', async () => {
  const unanswered = { [`${service}/Create`]: noConnection(), [`${service}/QueryData`]: { items: [] } }
  await open(unanswered, 'id=0&type=1')
  await comeBackWith(() => storage.set('setMainDataBack', { ...newHeader(), ...header, id: 0, billCode: '', firstCheckStatus: '' }))
  await comeBackWith(() => storage.set('fastResult', [{ ...lineOf(1, 3), productUniqueCode: [] } as unknown as ScanRow]))
  await settled(() => page.find('有 3 件还没有记入明细'))
  await page.tap('确定')
  const countsWaiting = storage.get('countsWaiting')
  page.close()
  expect(storage.get('countsWaiting')).toBeUndefined()
  page = await openPage(`${route}?id=0&type=1`, { replies: { ...usual, ...unanswered }, storage: { countsWaiting } })
  await settled(() => page.find('有 3 件还没有记入明细'))
})

test('goods that are entered by hand are counted at once; the price system may answer later', async () => {
  let answer = (_prices: unknown) => {}
  await open({ 'SysSystemManagement/GetAllList': [{ systemCode: 'MC' }], 'Price/GetRetailPrice': () => new Promise((resolve) => (answer = resolve)) })
  await comeBackWith(() => storage.set('specResult', { add: [goods(1, 2)], modify: [], delete: [] }))
  await settled(async () => expect(await stored('firstQty', 'retailPrice')).toEqual([[2, '10']]))
  await settled(() => expect(page.sent('Price/GetRetailPrice')).toHaveLength(1))
  answer([{ skuId: 1, retailPrice: 8 }])
  await settled(async () => expect(await stored('firstQty', 'retailPrice')).toEqual([[2, '8']]))
})

test('an order that was found again among today\'s keeps what was counted for it', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 5), lineOf(1, 7, { locationCode: 'A' })])
  const twin = { id: 7, billCode: 'PD7', stockName: '人民路店仓', firstCounter: '张文', createdTime: '2026-12-23T00:00:00.000Z' }
  await open({ [`${service}/Create`]: noConnection(), [`${service}/QueryData`]: { items: [twin] }, [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 0)]) }, 'id=0&type=1')
  await comeBackWith(() => storage.set('setMainDataBack', { ...newHeader(), ...header, id: 0, billCode: '', firstCheckStatus: '' }))
  await page.tap('保存', '确定', '保存', 'PD7')
  await settled(async () => expect(await stored('skuId', 'locationCode', 'firstQty')).toEqual([[1, '', 5], [1, 'A', 7], [2, '', 0]]))
})

test('an order whose goods may have been listed anew has to be submitted again', async () => {
  await open({ [`${service}/AppAddAllSkuUpdate`]: noConnection() })
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await setSubmitFlag('PD7', true)
  await page.tap('更多', '加载商品', '确定')
  await settled(async () => expect(await isSubmitted()).toBe(false))
  expect(await stored('firstQty')).toEqual([[3]])
})

test.each([
  ['扫描', 'ProductFilterAllDtlSku', [1]],
  ['送审', 'Get', { ...header, productFilterJson: '[]' }],
])('nobody can tap %s twice while the back end is still asked', async (button, method, reply) => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await setSubmitFlag('PD7', true)
  await open({ [`${service}/Get`]: { ...header, productFilterJson: '[]' }, [`${service}/ProductFilterAllDtlSku`]: [1] })
  let answer = () => {}
  page.replies[`${service}/${method}`] = () => new Promise((resolve) => (answer = () => resolve(reply)))
  await page.tap(button)
  await settled(() => page.find('加载中'))
  page.replies[`${service}/${method}`] = reply
  answer()
  await settled(() => expect(page.text()).not.toContain('加载中'))
})

test('the list looks again for an order whose deletion went unanswered', async () => {
  await open({ [`${service}/Delete`]: noConnection() })
  storage.remove('refreshStatus')
  await page.tap('更多', '删除', '删除')
  await settled(() => expect(sent('Delete')).toHaveLength(1))
  await settled(() => expect(storage.get('refreshStatus')).toBe(true))
})

test('an order that only came with the master data is counted without a network, and sent with its whole header', async () => {
  await insertSql('stocktaking', { ...header, productFilterJson: undefined, scopeId: undefined, scopeName: undefined })
  await insertSql('stocktakingDetail', lineOf(1, 3))
  const parameters = [{ paraCode: 'Sys0084', paraValue: '1' }, { paraCode: 'KC0080', paraValue: '0' }]
  const online: Replies = { ...usual, 'BasParaConfig/GetParasByCodes': parameters, [`${service}/QueryData`]: { items: [header], totalCount: 1 } }
  page = await openPage('pages/scanTest/scanTest', { storage: { userName: '张文', deviceId: 'D1' }, replies: online })
  // Another bill has asked for some of them already.
  await GET_SYSTEM_PARAM({ ouId: 3 })
  await page.stack.open('pages/inv/stocktakingOrder/stocktakingOrderList?type=1')
  await settled(() => page.find('PD7'))

  // The app begins anew.
  events.emit('TOKEN_UPDATED', { token: 'T', aliToken: 'Bearer T', refresh: false })
  for (const name of Object.keys(page.replies)) page.replies[name] = noConnection()
  await page.tap('PD7')
  await settled(() => page.find('增加'))
  await page.tap('增加')
  await settled(async () => expect(await stored('firstQty')).toEqual([[4]]))
  await page.tap('扫描')
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
  await page.stack.back()
  ;[...document.querySelectorAll('button')].find((button) => button.textContent === '更多')!.click()
  await settled(() => page.find('单据信息'))
  await page.tap('单据信息')
  await page.tap('初盘日期')
  await settled(() => page.find('今天'))
  await page.tap('今天', '确定')

  Object.assign(page.replies, { ...online, [`${service}/Get`]: header, [`${service}/Update`]: { id: 7 } })
  await page.tap('保存')
  await settled(() => expect(sent('Update')).toMatchObject([{ scopeId: 3 }]))
  await settled(() => page.find('提交'))
  await page.tap('提交', '覆盖', '确定')
  await settled(() => expect(sent('AppUpdate')).toMatchObject([{ scopeId: 3, scopeName: '实盘商品', dtlCreateDtoList: [{ firstQty: 4 }] }]))
})

test('a line is changed and deleted without touching its other batches and zones', async () => {
  await insertSql('stocktakingDetail', [
    lineOf(1, 2, { uniqueMgt: true, productUniqueCode: 'U1,U2' }), lineOf(1, 6, { batchNo: 'B1' }), lineOf(1, 7, { locationCode: 'A' }),
  ])
  await open()
  await page.tap('SN', '删除 U1')
  await settled(async () => expect(await stored('batchNo', 'locationCode', 'firstQty', 'productUniqueCode')).toEqual([['', '', 1, 'U2'], ['B1', '', 6, ''], ['', 'A', 7, '']]))
  await page.tap('关闭')
  document.querySelector<HTMLElement>('.line-delete')!.click()
  await settled(async () => expect(await stored('batchNo', 'locationCode')).toEqual([['B1', ''], ['', 'A']]))
})

test('one number for a whole product goes to its lines, not to its zones', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 2), lineOf(2, 5), lineOf(1, 7, { locationCode: 'A' })])
  await open()
  await page.tap('统一数量 上衣', '增加', '确定')
  await settled(async () => expect(await stored('skuId', 'firstQty', 'firstDiffQty')).toEqual([[1, 3, 2], [2, 3, 2], [1, 7, 6]]))
  page.find('6 件')
})

test('an order that somebody else has sent is shown as it is, and nothing is done to it', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await open()
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('提交(覆盖)成功'))
  await page.tap('增加', '送审')
  await settled(() => page.find('数据尚未提交，不能送审!'))
  await page.tap('确定', '减少')
  page.replies[`${service}/Get`] = { ...header, firstCheckStatus: 1 }
  await page.tap('送审')
  await settled(() => page.find('当前单据审核状态已发生变化, 确认刷新数据?'))
  await page.tap('确定')
  await settled(() => page.find('反送审'))
  expect(sent('Send')).toEqual([])
})

test('without a network the order opens as it was last read, and is counted', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await open()
  for (const name of Object.keys(page.replies)) page.replies[name] = noConnection()
  page.stack.clear()
  await page.stack.open(`${route}?id=7&billCode=PD7&type=1`)
  await settled(() => page.find('人民路店仓'))
  await page.tap('增加')
  await settled(async () => expect(await stored('firstQty')).toEqual([[4]]))
  await page.tap('扫描')
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
  expect(storage.get('fastConfig')).toMatchObject({ isLocalDatabase: true, billCode: 'PD7', qtyKey: 'firstQty', outOuId: 3 })
})

test('settings that could not be learnt with the order are asked for before the count', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  let isThere = false
  // The first question is that for the scan page.
  let asked = 0
  vi.spyOn(console, 'error').mockReturnValue()
  await open({ 'BasParaConfig/GetParasByCodes': () => (!asked++ && !isThere ? noConnection() : [{ paraCode: 'Sys0025', paraValue: '1' }]) })
  isThere = true
  await page.tap('扫描')
  await settled(() => expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan'))
  expect(storage.get('systemParamsForScan')).toEqual({ Sys0025: '1' })
})

test('who counts doesn\'t wait for settings that don\'t come, when there are some', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  // The first question is that for the scan page.
  let asked = 0
  await open({ 'BasParaConfig/GetParasByCodes': () => (!asked++ ? new Promise(() => {}) : []) })
  storage.set('systemParamsForScan', {})
  await page.tap('扫描')
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
})

test('a line gets back a batch under which it was submitted, but not that of another line', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 3, { lotMgt: true, batchNo: 'B2' }), lineOf(1, 4, { lotMgt: true, batchNo: 'B3' })])
  await open({ 'InvBatchExpirationManagement/IsSkuParticipateBatch': { isParticipateBatch: true, isBatchHave: true } })
  await page.type('批次 691', 'B1')
  await settled(async () => expect(await stored('batchNo', 'firstQty')).toEqual([['B2', 3], ['B1', 4]]))
  await page.type('批次 691', 'B2')
  await settled(() => page.find('明细已存在此数据和批次，请重新输入查询！'))
  await page.tap('确定')
  expect(await stored('batchNo', 'firstQty')).toEqual([['B2', 3], ['B1', 4]])
})

test('a change that the device has no room for is written before the scan page reads the lines', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await open()
  disk.limit = 0
  vi.spyOn(console, 'error').mockReturnValue()
  await page.tap('增加')
  await settled(() => page.find('有修改没有保存到本机'))
  await page.tap('扫描')
  await settled(() => page.find('扫描'))
  expect(page.stack.top?.route).toBe(route)
  disk.limit = Infinity
  await page.tap('扫描')
  await settled(() => expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan'))
  expect(await stored('firstQty')).toEqual([[4]])
})

test('a database that can\'t be read is reported and told once, and nothing is submitted from it', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await open()
  const fault = vi.spyOn(driver, 'run').mockRejectedValue(new Error('malformed'))
  vi.spyOn(console, 'error').mockReturnValue()
  page.stack.clear()
  await page.stack.open(`${route}?id=7&billCode=PD7&type=1`)
  await settled(() => page.find('盘点明细数据加载失败, 本地数据库可能已损坏。请勿卸载重装或清除数据, 立即联系客服处理!'))
  await page.tap('确定', '提交')
  expect(page.sent('InvAddLogManagement/AddInvLogList').length).toBeGreaterThan(0)
  expect(page.text()).not.toContain('明细不能为空')
  expect(sent('AppUpdate')).toEqual([])
  fault.mockRestore()
  await page.tap('重试')
  await settled(() => page.find('3 件'))
  vi.restoreAllMocks()
})
