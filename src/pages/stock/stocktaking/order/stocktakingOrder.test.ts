import { GET_DAY, momentText, serverTime } from '@/common'
import { expect, test, vi } from 'vitest'
import { GET_SYSTEM_PARAM } from '@/api'
import { deleteInformation, insertSql, selectInformation } from '@/localdb'
import { events } from '@/platform'
import { LineWriter, newHeader, scanFlag, setSubmitFlag } from '@/stocktaking'
import { useDriver } from '#test/localDatabase'
import { noConnection, openPage, refused, type Replies, type Sent } from '#test/openPage'
import {
  backEndLines,
  comeBackWith,
  disk,
  driver,
  header,
  isSubmitted,
  lineOf,
  open,
  page,
  route,
  sent,
  service,
  settled,
  show,
  stored,
  usual,
} from '#test/stocktakingOrder'
import { storage } from '#test/storage'

test('before the goods are loaded anew, the user reads how much has been submitted', async () => {
  const invTime = new Date(2026, 0, 5, 18, 2).toISOString()
  await open({
    [`${service}/Get`]: { ...header, invTime },
    [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 5)]),
  })
  await page.tap('更多', '加载商品')
  await settled(() => page.find('各设备已提交的 5 件盘点数据会被清除，包括同事的。'))
  expect(page.text()).not.toContain('本机还没有提交')
  await page.tap('取消')
  expect(sent('AppAddAllSkuUpdate')).toEqual([])
  await page.tap('更多', '加载商品', '确定')
  await settled(() => page.find(`盘点开始时间还是 ${momentText(invTime)}，改为现在？`))
  await page.tap('不改')
  await settled(() => expect(sent('AppAddAllSkuUpdate')).toHaveLength(1))
  expect(sent('Update')).toEqual([])
})

test.each(['加载商品', '删除'])(
  'a user who taps %s is told how many pieces exist only on this device',
  async (action) => {
    await insertSql('stocktakingDetail', [lineOf(1, 240), lineOf(2, 0)])
    await open({
      [`${service}/Get`]: { ...header, zoning: true },
      [`${service}/PagingZoning`]: backEndLines([lineOf(1, 9)]),
    })
    await page.tap('更多', action)
    await settled(() => page.find('本机还没有提交的 240 件也会清除，无法恢复。'))
    // What colleagues have counted in zones goes, too.
    page.find('各设备已提交的 9 件盘点数据会被清除，包括同事的。')
    expect(document.querySelector('.dialog .destroys')).toBeTruthy()
    await page.tap('取消')
  },
)

test("a colleague's order explains how to count together, and a new one which bills to audit first", async () => {
  const hint = '多人盘点请联系总部开通，同款不要另开盘点单'
  await open()
  expect(page.text()).not.toContain(hint)
  page.close()
  const held = { ...header, createrId: 999, createdBy: '林晓' }
  await show(openPage(`${route}?id=7&billCode=PD7&type=1`, { replies: { ...usual, [`${service}/Get`]: held } }))
  await settled(() => page.find(hint))
  await page.tap('更多', '单据信息')
  const first = '已送走或上架的货，单据要在这个时间前审核'
  expect(page.text()).not.toContain(first)
  page.close()
  await open({}, 'id=0&type=1')
  page.find(first)
})

test('chosen batches update their lines even if not shown, and replace the line without a batch', async () => {
  const batch = { lotMgt: true }
  await insertSql('stocktakingDetail', [
    lineOf(1, 3, { ...batch, productUniqueCode: 'U1,U2' }),
    ...Array.from({ length: 30 }, (_, index) => lineOf(index + 10, 1)),
    lineOf(1, 5, { ...batch, batchNo: 'B9' }),
  ])
  await setSubmitFlag('PD7', true)
  await open()
  const chosen = (batchNo: string, nowQty: number) => ({
    billId: 0,
    skuId: 1,
    batchNo,
    nowQty,
    qty: 2,
    productionDate: '',
    expirationDate: '',
  })
  await comeBackWith(() =>
    storage.set('selectBatchResult', {
      data: [chosen('B9', 8), chosen('B1', 4)],
      modifyItem: { ...lineOf(1, 3, batch), id: 0, retailPrice: 10 } as never,
    }),
  )
  await settled(async () =>
    expect(
      (await selectInformation('stocktakingDetail', { skuId: 1 })).map((row) => [
        row.batchNo,
        row.firstQty,
        row.productUniqueCode,
      ]),
    ).toEqual([
      ['B9', 8, 'U1,U2'],
      ['B1', 4, ''],
    ]),
  )
  expect(await isSubmitted()).toBe(false)
})

test("an order found among today's orders after a lost answer keeps its counted quantities", async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 5), lineOf(1, 7, { locationCode: 'A' })])
  const twin = {
    id: 7,
    billCode: 'PD7',
    stockName: '人民路店仓',
    firstCounter: '张文',
    createdTime: serverTime().toISOString(),
  }
  await open(
    {
      [`${service}/Create`]: noConnection(),
      [`${service}/QueryData`]: { items: [twin] },
      [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 0)]),
    },
    'id=0&type=1',
  )
  await comeBackWith(() =>
    storage.set('setMainDataBack', { ...newHeader(), ...header, id: 0, billCode: '', firstCheckStatus: '' }),
  )
  await page.tap('保存', '确定', '保存', 'PD7')
  await settled(async () =>
    expect(await stored('skuId', 'locationCode', 'firstQty')).toEqual([
      [1, '', 5],
      [1, 'A', 7],
      [2, '', 0],
    ]),
  )
})

test.each([
  ['is found again without its goods', { [`${service}/Create`]: noConnection() }, ['确定', '保存', 'PD7']],
  ['is refused its goods', { [`${service}/AppAddAllSkuUpdate`]: refused('系统繁忙') }, ['重试']],
])(
  "a count of all goods that %s loads them before it begins, so missing goods don't keep their stock",
  async (_case, replies, taps) => {
    const whole = { ...newHeader(), ...header, scopeId: 1, scopeName: '全部商品', countPositiveEnabled: true }
    const twin = { ...whole, createdTime: serverTime().toISOString() }
    await open(
      {
        [`${service}/Get`]: whole,
        [`${service}/Create`]: { id: 7, billCode: 'PD7' },
        [`${service}/QueryData`]: { items: [twin] },
        [`${service}/AppAddAllSkuUpdate`]: null,
        ...replies,
      },
      'id=0&type=1',
    )
    await comeBackWith(() => storage.set('setMainDataBack', { ...whole, id: 0, billCode: '', firstCheckStatus: '' }))
    await page.tap('保存')
    await settled(() => page.find(taps[0]))
    page.replies[`${service}/AppAddAllSkuUpdate`] = () => {
      page.replies[`${service}/Paging`] = backEndLines([lineOf(1, 0)])
    }
    await page.tap(...taps)
    await settled(async () => expect(await stored('skuId', 'firstQty')).toEqual([[1, 0]]))
  },
)

test('a new order by zones can get its first zone even if loading its goods is refused', async () => {
  const zoned = { ...newHeader(), ...header, zoning: true }
  await open(
    {
      [`${service}/Get`]: zoned,
      [`${service}/Create`]: { id: 7, billCode: 'PD7' },
      [`${service}/AppAddAllSkuUpdate`]: refused('系统繁忙'),
    },
    'id=0&type=2',
  )
  await comeBackWith(() => storage.set('setMainDataBack', { ...zoned, id: 0, billCode: '', firstCheckStatus: '' }))
  await page.tap('保存')
  await settled(() => page.find('新建分区'))
})

test('an order must be submitted again after a request to reload its goods got no answer', async () => {
  await open({ [`${service}/AppAddAllSkuUpdate`]: noConnection() })
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await setSubmitFlag('PD7', true)
  await page.tap('更多', '加载商品', '确定')
  await settled(async () => expect(await isSubmitted()).toBe(false))
  expect(await stored('firstQty')).toEqual([[3]])
})

test.each([
  ['扫描', `${service}/ProductFilterAllDtlSku`, [1]],
  ['扫描', 'AuditLog/GetAuditFlowLog', []],
  ['送审', `${service}/Get`, { ...header, productFilterJson: '[]' }],
])("%s can't be tapped twice while the request %s is unanswered", async (button, path, reply) => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await setSubmitFlag('PD7', true)
  await open({
    [`${service}/Get`]: { ...header, productFilterJson: '[]', secondCountEnabled: true },
    [`${service}/ProductFilterAllDtlSku`]: noConnection(),
    'AuditLog/GetAuditFlowLog': [],
  })
  let answer = () => {}
  page.replies[path] = () => new Promise((resolve) => (answer = () => resolve(reply)))
  await page.tap(button)
  await settled(() => page.find('加载中'))
  page.replies[path] = reply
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

test('an order known only from master data is counted offline and submitted with its full header', async () => {
  const order = { ...header, firstCountDate: GET_DAY(-1).toISOString() }
  await insertSql('stocktaking', { ...order, productFilterJson: undefined, scopeId: undefined, scopeName: undefined })
  await insertSql('stocktakingDetail', lineOf(1, 3))
  const parameters = [
    { paraCode: 'Sys0084', paraValue: '1' },
    { paraCode: 'KC0080', paraValue: '0' },
  ]
  const online: Replies = {
    ...usual,
    'BasParaConfig/GetParasByCodes': parameters,
    [`${service}/QueryData`]: { items: [order], totalCount: 1 },
  }
  await show(openPage('pages/scanTest/scanTest', { storage: { userName: '张文', deviceId: 'D1' }, replies: online }))
  // Another bill has already loaded some of these settings.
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

  Object.assign(page.replies, { ...online, [`${service}/Get`]: order, [`${service}/Update`]: { id: 7 } })
  await page.tap('保存')
  await settled(() => expect(sent('Update')).toMatchObject([{ scopeId: 3 }]))
  await settled(() => page.find('提交'))
  await page.tap('提交', '覆盖', '确定')
  await settled(() =>
    expect(sent('AppUpdate')).toMatchObject([
      { scopeId: 3, scopeName: '实盘商品', dtlCreateDtoList: [{ firstQty: 4 }] },
    ]),
  )
})

test.each([
  ['', true],
  [' begun by hand', false],
])('a line%s is changed and deleted without touching its other batches and zones', async (_case, uniqueMgt) => {
  await insertSql('stocktakingDetail', [
    lineOf(1, 2, { uniqueMgt, productUniqueCode: 'U1,U2' }),
    lineOf(1, 6, { batchNo: 'B1' }),
    lineOf(1, 7, { locationCode: 'A' }),
  ])
  await open()
  await page.tap('SN', '删除 U1')
  await settled(async () =>
    expect(await stored('batchNo', 'locationCode', 'firstQty', 'productUniqueCode')).toEqual([
      ['', '', 1, 'U2'],
      ['B1', '', 6, ''],
      ['', 'A', 7, ''],
    ]),
  )
  await page.tap('关闭')
  document.querySelector<HTMLElement>('.line-delete')!.click()
  await settled(async () =>
    expect(await stored('batchNo', 'locationCode')).toEqual([
      ['B1', ''],
      ['', 'A'],
    ]),
  )
})

test('one quantity for a whole product skips its zones, and never goes below its scanned pieces', async () => {
  const coats = { productUniqueCode: 'U1,U2,U3,U4' }
  await insertSql('stocktakingDetail', [lineOf(1, 2), lineOf(2, 5, coats), lineOf(1, 7, { locationCode: 'A' })])
  await open()
  await page.tap('统一数量 上衣')
  // One tap must not wipe out numbers that differ.
  expect((page.find('确定') as HTMLButtonElement).disabled).toBe(true)
  await page.tap('增加', '确定')
  await settled(async () =>
    expect(await stored('skuId', 'firstQty', 'firstDiffQty')).toEqual([
      [1, 1, 0],
      [2, 4, 3],
      [1, 7, 6],
    ]),
  )
  page.find('5 件')
  // The stepper of the coats can't go lower either.
  const less = [...document.querySelectorAll<HTMLButtonElement>('[aria-label="减少"]')]
  expect(less.map((button) => button.disabled)).toEqual([false, true])
})

test('sizes that all have one piece can be set to 0 together', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 1), lineOf(2, 1)])
  await open()
  await page.tap('统一数量 上衣', '减少', '确定')
  await settled(async () => expect(await stored('firstQty')).toEqual([[0], [0]]))
})

test.each([
  ['has never said how', {}, '', 1],
  ['lets them be typed, beside the one with its code', { Sys0026: '0' }, 'U1', 1],
  ['only scans them', { Sys0026: '1' }, '', 0],
])(
  'coats scanned by label can be corrected by hand unless the chain only scans them: it %s',
  async (_case, more, productUniqueCode, count) => {
    const set = Object.entries({ Sys0025: '1', ...more }).map(([paraCode, paraValue]) => ({ paraCode, paraValue }))
    await insertSql('stocktakingDetail', [lineOf(1, 6, { uniqueMgt: true, productUniqueCode })])
    await open({ 'BasParaConfig/GetParasByCodes': set })
    await settled(() => expect(document.querySelectorAll('[aria-label="增加"]')).toHaveLength(count))
  },
)

test('an order that a colleague has already sent is reloaded instead of being sent again', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await open()
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('提交(覆盖)成功'))
  await page.tap('增加', '送审')
  await settled(() => page.find('数据尚未提交，不能送审!'))
  await page.tap('确定', '减少')
  page.replies[`${service}/Get`] = { ...header, firstCheckStatus: 1 }
  const uniqueList = [{ productUniqueCode: 'C1' }]
  page.replies[`${service}/Paging`] = backEndLines([lineOf(1, 1, { uniqueList })])
  await page.tap('送审')
  await settled(() => page.find('当前单据审核状态已发生变化, 确认刷新数据?'))
  await page.tap('确定')
  await settled(() => page.find('反送审'))
  await page.tap('SN')
  expect(page.text()).toContain('C1')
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
  expect(storage.get('fastConfig')).toMatchObject({
    isLocalDatabase: true,
    billCode: 'PD7',
    qtyKey: 'firstQty',
    outOuId: 3,
  })
})

test('settings that failed to load with the order are requested again before the scan page opens', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  let isThere = false
  // The first request is the one for the scan page.
  let asked = 0
  vi.spyOn(console, 'error').mockReturnValue()
  await open({
    'BasParaConfig/GetParasByCodes': () =>
      !asked++ && !isThere ? noConnection() : [{ paraCode: 'Sys0025', paraValue: '1' }],
  })
  isThere = true
  await page.tap('扫描')
  await settled(() => expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan'))
  expect(storage.get('systemParamsForScan')).toEqual({ Sys0025: '1' })
})

test("a count starts with the stored settings if new ones don't arrive", async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  // The first request is the one for the scan page.
  let asked = 0
  await open({ 'BasParaConfig/GetParasByCodes': () => (!asked++ ? new Promise(() => {}) : []) })
  storage.set('systemParamsForScan', {})
  await page.tap('扫描')
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
})

test("a line's batch can be changed, but not to that of another line with the same goods", async () => {
  await insertSql('stocktakingDetail', [
    lineOf(1, 3, { lotMgt: true, batchNo: 'B2' }),
    lineOf(1, 4, { lotMgt: true, batchNo: 'B3' }),
  ])
  await open({
    'InvBatchExpirationManagement/IsSkuParticipateBatch': { isParticipateBatch: true, isBatchHave: true },
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys_batchmanagement', paraValue: '1' }],
  })
  await page.type('批次 691', 'B1')
  await settled(async () =>
    expect(await stored('batchNo', 'firstQty')).toEqual([
      ['B2', 3],
      ['B1', 4],
    ]),
  )
  await page.type('批次 691', 'B2')
  await settled(() => page.find('明细已存在此数据和批次，请重新输入查询！\n同一批次：点放大镜加上去。'))
  await page.tap('确定')
  expect(await stored('batchNo', 'firstQty')).toEqual([
    ['B2', 3],
    ['B1', 4],
  ])
})

test.each([
  ['1', 1],
  ['0', 0],
])('goods in batches with Sys_batchmanagement "%s" have %i batch fields', async (paraValue, fields) => {
  await insertSql('stocktakingDetail', lineOf(1, 3, { lotMgt: true }))
  await open({ 'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys_batchmanagement', paraValue }] })
  await settled(() => page.find('增加'))
  expect(document.querySelectorAll('[aria-label="批次 691"]')).toHaveLength(fields)
})

test('the scan page opens only once a change that the full disk refused has been stored', async () => {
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

test("a database that can't be read is reported once, and nothing is submitted from it", async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await open()
  const fault = vi.spyOn(driver, 'run').mockRejectedValue(new Error('malformed'))
  vi.spyOn(console, 'error').mockReturnValue()
  page.stack.clear()
  await page.stack.open(`${route}?id=7&billCode=PD7&type=1`)
  await settled(() =>
    page.find('盘点明细数据加载失败, 本地数据库可能已损坏。请勿卸载重装或清除数据, 立即联系客服处理!'),
  )
  await page.tap('确定', '提交')
  expect(page.sent('InvAddLogManagement/AddInvLogList').length).toBeGreaterThan(0)
  expect(page.text()).not.toContain('明细不能为空')
  expect(sent('AppUpdate')).toEqual([])
  fault.mockRestore()
  await page.tap('重试')
  await settled(() => page.find('3 件'))
  vi.restoreAllMocks()
})

test("goods conditions that fail to load can't be confirmed as empty", async () => {
  const groups = 'BasFlterConfigApplication/GetBasFlterConfigGroupForGoods'
  await show(openPage(`${route}?id=0&type=1`, { replies: { ...usual, [groups]: noConnection() } }))
  const conditions = { scopeId: '2', productFilterJson: '[]', productFilterDescription: '品牌{云上};' }
  await comeBackWith(() =>
    storage.set('setMainDataBack', {
      ...newHeader(),
      ...header,
      ...conditions,
      id: 0,
      billCode: '',
      firstCheckStatus: '',
    }),
  )
  await page.tap('品牌{云上};')
  await settled(() => page.find('加载失败'))
  expect(() => page.find('确认')).toThrow()
  page.replies[groups] = []
  await page.tap('重试')
  await settled(() => page.find('没有可用的商品条件'))
})

test('a count warns that the browser may clear its storage, from the start until it is submitted', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 0))
  useDriver(driver)
  Object.assign(navigator.storage, { persist: async () => false })
  await open()
  await settled(() => page.find('空间不足时，浏览器可能清除盘点，盘完请尽快提交'))
  await setSubmitFlag('PD7', true)
  await comeBackWith(() => scanFlag.set(true))
  await settled(() => expect(page.text()).not.toContain('清除盘点'))
  Object.assign(navigator.storage, { persist: undefined })
  useDriver(driver)
})

test('an order open on two pages shows late counts on both, without taking the focus from a field', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 4))
  await open()
  await page.stack.open(`${route}?id=7&billCode=PD7&type=1`)
  const sums = () => [...document.querySelectorAll('.bill-sum b')].map((sum) => sum.textContent)
  await settled(() => expect(sums()).toEqual(['4', '4']))
  const writer = new LineWriter({ place: () => ({ billCode: 'PD7' }) })
  const count = (firstQty: number) => {
    writer.touch({ skuId: 1, firstQty })
    return writer.flush()
  }
  await count(5)
  await settled(() => expect(sums()).toEqual(['4', '5']))
  const field = [...document.querySelectorAll<HTMLInputElement>('.stepper input')].at(-1)!
  field.focus()
  await count(6)
  await new Promise((later) => setTimeout(later, 100))
  expect(document.activeElement).toBe(field)
  await page.stack.back()
  await settled(() => expect(sums()).toEqual(['6']))
})

test('a quantity changed by hand on one of two pages of an order also shows on the other one', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 4))
  await open()
  await page.stack.open(`${route}?id=7&billCode=PD7&type=1`)
  const sums = () => [...document.querySelectorAll('.bill-sum b')].map((sum) => sum.textContent)
  await settled(() => expect(sums()).toEqual(['4', '4']))
  const more = () => [...document.querySelectorAll<HTMLElement>('.stepper button')].at(-1)!.click()
  more()
  await settled(() => expect(sums()).toEqual(['4', '5']))
  await page.stack.back()
  await settled(() => expect(sums()).toEqual(['5']))
  more()
  await settled(async () => expect((await selectInformation('stocktakingDetail', {}))[0].firstQty).toBe(6))
})

test("a deleted order can't be opened and counted as if it were empty", async () => {
  await show(openPage(`${route}?id=7&billCode=PD7`, { replies: { ...usual, [`${service}/Get`]: null } }))
  await settled(() => page.find('记录不存在或已被删除'))
  expect(page.text()).not.toContain('扫描')
})

test("choosing a new count's range once more keeps the kinds of goods that were unticked", async () => {
  await open({}, 'id=0&type=1')
  const choose = () =>
    comeBackWith(() => storage.set('selectResult', { key: 'scope', data: { itemValue: 1, itemName: '全部商品' } }))
  const below = () => document.querySelector<HTMLInputElement>('[aria-label="负库存商品"]')!
  await choose()
  below().click()
  await choose()
  expect(below().checked).toBe(false)
})

test("a product's pieces have a plus while lines are still to load", async () => {
  const lines = Array.from({ length: 30 }, (_, index) => lineOf(index + 1, 1))
  await insertSql('stocktakingDetail', lines)
  await open()
  await settled(() => page.find('25+'))
  await page.scroll()
  await settled(() => expect(page.find('统一数量 上衣').textContent).toBe('30'))
})

test.each([
  ['warehouse', { stockId: 22 }, 'AppAddAllSkuUpdate', [2, 0, 6]],
  ['time', { invTime: GET_DAY(-1).toISOString() }, 'Paging', [1, 0, 8]],
])(
  'an order whose %s was changed can ask again for its goods and book quantities',
  async (_what, change, method, expected) => {
    const books = (skuId: number, invQty: number) => backEndLines([lineOf(skuId, 0, { invQty })])
    await insertSql('stocktakingDetail', lineOf(1, 0))
    await open({
      [`${service}/Update`]({ body }: Sent) {
        Object.assign(page.replies, { [`${service}/Get`]: body, [`${service}/${method}`]: noConnection() })
        return { id: 7 }
      },
      [`${service}/Paging`]: books(1, 1),
    })
    await comeBackWith(() => storage.set('setMainDataBack', { ...newHeader(), ...header, ...change }))
    await page.tap('保存')
    await settled(() => page.find('单据已保存，但商品和账面数量还没有更新'))
    page.replies[`${service}/Paging`] = books(1, 8)
    page.replies[`${service}/AppAddAllSkuUpdate`] = () => void (page.replies[`${service}/Paging`] = books(2, 6))
    await page.tap('重试')
    await settled(async () => expect(await stored('skuId', 'firstQty', 'invQty')).toEqual([expected]))
  },
)

test('all lines of an order can be loaded after a reload with an unsaved remark, also without a network', async () => {
  await insertSql(
    'stocktakingDetail',
    Array.from({ length: 30 }, (_, index) => lineOf(index + 1, 1)),
  )
  await open()
  await comeBackWith(() => storage.set('setMainDataBack', { ...newHeader(), ...header, remark: '夜盘' }))
  const left = storage.left()
  page.close()
  const replies = { ...usual, [`${service}/Get`]: noConnection() }
  await show(openPage(`${route}?id=7&billCode=PD7&type=1`, { replies, storage: left }))
  await settled(() => page.find('25+'))
  // Another window takes a line off.
  await deleteInformation('stocktakingDetail', { skuId: 1 })
  await page.scroll()
  await settled(() => expect(page.find('统一数量 上衣').textContent).toBe('29'))
})

test('a refused day of the first count has to be chosen again before the page closes', async () => {
  const tomorrow = new Date(serverTime().getTime() + 86_400_000).toISOString()
  const dated = { ...newHeader(), ...header, invTime: tomorrow, firstCountDate: tomorrow }
  await show(
    openPage('pages/inv/stocktakingOrder/stocktakingOrderHeader?isOpen=true', {
      storage: { setMainDataStorage: dated },
      replies: usual,
    }),
  )
  await page.tap('初盘日期', '今天')
  page.find('初盘日期不能小于账面库存日期！')
  await page.tap('确定', '确定')
  page.find('请选择初盘时间!')
  expect(storage.get('setMainDataBack')).toBeFalsy()
})
