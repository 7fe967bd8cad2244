import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { insertSql, modifyInformation, selectInformation } from '@/localdb'
import { startScanInputs } from '@/scan'
import { setSubmitFlag } from '@/stocktaking'
import { countedLine, forgetOrders, openOrder, zoneOf } from '#test/countedOrder'
import { useLocalDatabase } from '#test/localDatabase'
import { noConnection, refused } from '#test/openPage'
import { storage } from '#test/storage'

useLocalDatabase()
startScanInputs()
let page: Awaited<ReturnType<typeof openOrder>>
beforeEach(forgetOrders)
afterEach(() => page.close())

const shown = (text: string) => vi.waitFor(() => page.find(text))
const zones = async () =>
  (await selectInformation('stocktakingZoneRecord')).map((zone) => [zone.locationCode, zone.selected, zone.frozen])
const lines = async () =>
  (await selectInformation('stocktakingDetail')).map((line) => [
    line.locationCode,
    line.skuId,
    line.firstQty,
    line.firstLockingStatus,
  ])
/** The database answers asynchronously. */
const settled = (check: () => unknown) => vi.waitFor(async () => void (await check()))

test('a new zone needs a name of its own, is selected for submission, and can be counted', async () => {
  await insertSql('stocktakingZoneRecord', zoneOf('A1'))
  page = await openOrder()
  await shown('A1')
  await page.tap('新建分区')
  await page.type('分区', ' a1 ')
  await page.tap('确定')
  expect(page.text()).toContain('分区已存在')
  await page.type('分区', 'b2')
  await page.tap('确定')
  await settled(async () =>
    expect(await zones()).toEqual([
      ['A1', 1, 0],
      ['B2', 1, 0],
    ]),
  )
  await shown('B2')
  await page.tap('参与提交')
  await settled(async () =>
    expect(await zones()).toEqual([
      ['A1', 1, 0],
      ['B2', 0, 0],
    ]),
  )
  await page.tap('扫描')
  await shown('反扫描(删除)')
  expect(storage.get('fastConfig')).toMatchObject({
    billCode: 'PD7',
    locationCode: 'B2',
    isZoning: true,
    isLocalDatabase: true,
    disabled: false,
    qtyKey: 'firstQty',
  })
})

test('the device id that names its zones is stored when an order opens, long before a submission', async () => {
  page = await openOrder()
  storage.remove('deviceId')
  await page.stack.open(
    '/pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail?id=7&billCode=PD7&type=2',
  )
  await settled(() => expect(storage.get('deviceId')).toMatch(/^[0-9a-f]{32}$/))
})

test('nothing can be counted, added or deleted in a frozen zone until it is unfrozen', async () => {
  await insertSql('stocktakingZoneRecord', zoneOf('A', { frozen: 1 }))
  await insertSql('stocktakingDetail', [
    countedLine(1, 5, 'A', { firstLockingStatus: 1 }),
    countedLine(1, 2, 'B', { firstLockingStatus: 1 }),
  ])
  // 101: the back end has nothing to thaw.
  page = await openOrder({ 'InvStockcountManagement/OperateDtl': refused('分区没有已提交的数据', 400, 101) })
  await shown('已冻结')
  expect(page.text()).not.toContain('手工添加')
  await page.tap('删除分区')
  expect(page.text()).toContain('分区已冻结')
  await page.tap('查看')
  await shown('反扫描(删除)')
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: '691' } }))
  await shown('没有计入')
  await page.tap('返回', '继续')
  await page.tap('解冻')
  await shown('解冻成功')
  expect(page.sent('InvStockcountManagement/OperateDtl')).toMatchObject([
    { operateId: 4, isUnFrozenLocationCodes: ['A-D1'], id: 7 },
  ])
  expect([await zones(), await lines()]).toEqual([
    [['A', 1, 0]],
    [
      ['A', 1, 5, 0],
      ['B', 1, 2, 1],
    ],
  ])
})

test('a deleted zone takes its own lines with it, once the back end agrees', async () => {
  await insertSql('stocktakingZoneRecord', [zoneOf('B'), zoneOf('A')])
  await insertSql('stocktakingDetail', [countedLine(1, 5, 'A'), countedLine(1, 2, 'B'), countedLine(1, 9)])
  await setSubmitFlag('PD7', true)
  page = await openOrder({ 'InvStockcountManagement/AppZoningDelete': refused('分区A-D1已冻结', 400, 103) })
  await shown('A')
  await page.tap('删除分区')
  page.find('A · 5 件')
  await page.tap('删除')
  await shown('PC端已冻结，请到PC端解冻！')
  expect(await lines()).toHaveLength(3)
  page.replies['InvStockcountManagement/AppZoningDelete'] = null
  await page.tap('删除分区', '删除')
  await settled(async () => expect(await zones()).toEqual([['B', 1, 0]]))
  expect(page.sent('InvStockcountManagement/AppZoningDelete').at(-1)).toEqual({ stockcountId: 7, locationCode: 'A-D1' })
  expect((await lines()).map(([zone]) => zone)).toEqual(['B', ''])
  expect(await selectInformation('stocktakingSubmitRecord')).toEqual([])
})

test("a zone can't be deleted until its interrupted submission ends, and is sent again if changed", async () => {
  await insertSql('stocktakingZoneRecord', [zoneOf('B'), zoneOf('A')])
  await insertSql('stocktakingDetail', [countedLine(1, 5, 'A'), countedLine(1, 2, 'B')])
  page = await openOrder({
    'InvStockcountManagement/AppUpdate': noConnection(),
    'InvStockcountManagement/AppZoningDelete': null,
  })
  await shown('A')
  await page.tap('提交', '追加', '确定')
  await shown('上次提交中断，已提交 0/1 页')
  await page.tap('删除分区')
  expect(page.text()).toContain('分区 A 的提交中断了，请先点“继续”完成提交，再删除')

  await modifyInformation('stocktakingDetail', { firstQty: 6 }, { locationCode: 'A' })
  Object.assign(page.replies, {
    'InvStockcountManagement/AppUpdate': null,
    'InvStockcountManagement/OperateDtl': noConnection(),
  })
  await page.tap('继续')
  await shown('上次提交中断，已提交 1/1 页')
  page.replies['InvStockcountManagement/OperateDtl'] = null
  await page.tap('继续')
  // Changed counts are submitted once the zones are open again.
  await shown('冻结成功')
  expect(page.sent('InvStockcountManagement/OperateDtl').at(-1)).toMatchObject({
    operateId: 4,
    isUnFrozenLocationCodes: ['A-D1', 'B-D1'],
  })
  expect(page.sent('InvStockcountManagement/AppUpdate')).toHaveLength(3)
  expect(await zones()).toEqual([
    ['B', 1, 1],
    ['A', 1, 1],
  ])
})

test('a deleted zone stays away when the goods are loaded', async () => {
  await insertSql('stocktakingZoneRecord', [zoneOf('A'), zoneOf('B')])
  page = await openOrder({
    'InvStockcountManagement/AppZoningDelete': null,
    'InvStockcountManagement/AppAddAllSkuUpdate': null,
    'InvStockcountManagement/Paging': { pagedResultDtoList: { items: [], totalCount: 0 } },
  })
  await shown('B')
  await page.tap('B', '删除分区', '删除')
  await settled(async () => expect(await zones()).toEqual([['A', 1, 0]]))
  await page.tap('更多', '加载商品', '确定')
  await settled(() => expect(page.sent('InvStockcountManagement/Paging')).toHaveLength(2))
  await page.settle()
  expect(await zones()).toEqual([['A', 1, 0]])
})

test('frozen zones are submitted once more when a deletion has left the order unsubmitted', async () => {
  await insertSql('stocktakingZoneRecord', [zoneOf('A', { frozen: 1 }), zoneOf('B'), zoneOf('C', { selected: 0 })])
  await insertSql('stocktakingDetail', [countedLine(1, 5, 'A'), countedLine(1, 2, 'B')])
  page = await openOrder({ 'InvStockcountManagement/AppZoningDelete': null, 'InvStockcountManagement/AppUpdate': null })
  await shown('B')
  await page.tap('B', '删除分区', '删除')
  await settled(async () =>
    expect(await zones()).toEqual([
      ['A', 1, 1],
      ['C', 0, 0],
    ]),
  )
  await page.tap('提交', '覆盖', '确定')
  await shown('冻结成功')
  expect(page.sent('InvStockcountManagement/AppUpdate')).toMatchObject([{ isUpdateDeleteLocationCode: ['A-D1'] }])
  expect(await selectInformation('stocktakingSubmitRecord')).toHaveLength(1)
})

test('a counted zone that is not ticked is named, and no frozen zone is submitted instead', async () => {
  const unticked = ['A7', 'A6'].map((zone) => zoneOf(zone, { selected: 0 }))
  await insertSql('stocktakingZoneRecord', [zoneOf('A4', { frozen: 1 }), ...unticked, zoneOf('A5')])
  const counted = { A4: 9, A5: 300, A6: 2, A7: 0 }
  await insertSql(
    'stocktakingDetail',
    Object.entries(counted).map(([zone, qty]) => countedLine(1, qty, zone)),
  )
  page = await openOrder({ 'InvStockcountManagement/AppUpdate': null })
  await shown('300')
  // A tap on its name doesn't change its tick.
  document.querySelector<HTMLElement>('.zone-now h2')!.click()
  await page.tap('参与提交', '提交')
  await shown('分区 A5、A6 没有勾选，还没有提交')
  expect(page.sent('InvStockcountManagement/AppUpdate')).toEqual([])
  await page.tap('参与提交', '提交', '覆盖', '确定')
  // A7 is only listed, so the message after each zone doesn't mention it.
  await shown('冻结成功\n分区 A6 没有勾选，还没有提交')
  expect(page.sent('InvStockcountManagement/AppUpdate')).toMatchObject([{ isUpdateDeleteLocationCode: ['A5-D1'] }])
})

test('an order counts as submitted only once zones counted during an interruption are sent too', async () => {
  await insertSql('stocktakingZoneRecord', zoneOf('A'))
  await insertSql('stocktakingDetail', countedLine(1, 5, 'A'))
  page = await openOrder({ 'InvStockcountManagement/AppUpdate': noConnection() })
  await shown('A')
  await page.tap('提交', '追加', '确定')
  await shown('上次提交中断，已提交 0/1 页')
  await insertSql('stocktakingZoneRecord', zoneOf('B'))
  await insertSql('stocktakingDetail', countedLine(1, 2, 'B'))
  page.replies['InvStockcountManagement/AppUpdate'] = null
  await page.tap('继续')
  await settled(async () =>
    expect(await zones()).toEqual([
      ['A', 1, 1],
      ['B', 1, 1],
    ]),
  )
  expect(page.sent('InvStockcountManagement/AppUpdate').slice(1)).toMatchObject([
    { isUpdateDeleteLocationCode: ['A-D1'] },
    { isUpdateDeleteLocationCode: ['B-D1'] },
  ])
  expect(await selectInformation('stocktakingSubmitRecord')).toHaveLength(1)
})

test('the same goods in several zones are summed up in one row, which names the zones', async () => {
  for (const zone of ['A1', 'B2']) await insertSql('stocktakingZoneRecord', zoneOf(zone))
  for (const [sku, qty, zone] of [
    [1, 3, 'A1'],
    [1, 9, 'B2'],
    [2, 5, 'A1'],
    [2, 50, ''],
  ] as const)
    await insertSql('stocktakingDetail', countedLine(sku, qty, zone))
  page = await openOrder()
  await shown('B2')
  await page.tap('更多', '汇总分区数据')
  await settled(() =>
    expect([...document.querySelectorAll('.sheet .goods')].map((row) => row.textContent)).toEqual([
      '上衣 691A1 3 · B2 912',
      '上衣 692A1 55',
    ]),
  )
})
