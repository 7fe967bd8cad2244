/*
 * Runs the zones of a stocktaking order through its page, with a local database and scripted
 * answers of the back end. Each test puts its rows into the database first, opens the page, taps
 * by visible label, and then compares the stored rows and the requests sent. `page` is shared so
 * that it can be closed after each test, which is why every test has to assign it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { insertSql, selectInformation, setSubmitFlag } from '@/localdb'
import { storage } from '@/platform'
import { startScanInputs } from '@/scan'
import { countedLine, forgetOrders, openOrder, zoneOf } from '#test/countedOrder'
import { useLocalDatabase } from '#test/localDatabase'
import { refused } from '#test/openPage'

useLocalDatabase()
startScanInputs()
let page: Awaited<ReturnType<typeof openOrder>>
beforeEach(forgetOrders)
afterEach(() => page.close())

const shown = (text: string) => vi.waitFor(() => page.find(text))
/**
 * Rows shrink to code, selected and frozen, so `['A1', 1, 0]` is a zone that is selected and not
 * frozen.
 */
const zones = async () => (await selectInformation('stocktakingZoneRecord')).map((zone) => [zone.locationCode, zone.selected, zone.frozen])
const lines = async () => (await selectInformation('stocktakingDetail')).map((line) => [line.locationCode, line.skuId, line.firstQty, line.firstLockingStatus])
/** The database answers in its own time. */
const settled = (check: () => unknown) => vi.waitFor(async () => void (await check()))

test('a zone is made under a name of its own, chosen and opened for counting', async () => {
  await insertSql('stocktakingZoneRecord', zoneOf('A1'))
  page = await openOrder()
  await shown('A1')
  await page.tap('新建分区')
  // Spaces and case make no new name: ` a1 ` collides with A1, and `b2` is stored as B2.
  await page.type('分区', ' a1 ')
  await page.tap('确定')
  expect(page.text()).toContain('分区已存在')
  await page.type('分区', 'b2')
  await page.tap('确定')
  await settled(async () => expect(await zones()).toEqual([['A1', 1, 0], ['B2', 1, 0]]))
  await shown('B2')
  // Only B2 drops from 1 to 0, so the tap acts on the new zone and leaves A1 selected.
  await page.tap('参与提交')
  await settled(async () => expect(await zones()).toEqual([['A1', 1, 0], ['B2', 0, 0]]))
  await page.tap('扫描')
  await shown('反扫描(删除)')
  expect(storage.get('fastConfig')).toMatchObject({ billCode: 'PD7', locationCode: 'B2', isZoning: true, isLocalDatabase: true, disabled: false, qtyKey: 'firstQty' })
})

test('frozen means frozen: nothing is counted, added or deleted until it is thawed', async () => {
  await insertSql('stocktakingZoneRecord', zoneOf('A', { frozen: 1 }))
  await insertSql('stocktakingDetail', [countedLine(1, 5, 'A', { firstLockingStatus: 1 }), countedLine(1, 2, 'B', { firstLockingStatus: 1 })])
  // 101: the back end has nothing to thaw.
  page = await openOrder({ 'InvStockcountManagement/OperateDtl': refused('分区没有已提交的数据', 400, 101) })
  await shown('已冻结')
  expect(page.text()).not.toContain('手工添加')
  await page.tap('删除分区')
  expect(page.text()).toContain('分区已冻结')
  await page.tap('查看')
  await shown('反扫描(删除)')
  // A scan as the native shell delivers it. The frozen zone must turn it down, and the 5 pieces in
  // the last check show that it did.
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: '691' } }))
  await shown('没有计入')
  await page.stack.back()
  await page.tap('解冻')
  await shown('解冻成功')
  expect(page.sent('InvStockcountManagement/OperateDtl')).toMatchObject([{ operateId: 4, isUnFrozenLocationCodes: ['A-D1'], id: 7 }])
  // Zone A and its line are thawed although the back end refused with 101. The line in B keeps its
  // lock of 1, so thawing is confined to one zone.
  expect([await zones(), await lines()]).toEqual([[['A', 1, 0]], [['A', 1, 5, 0], ['B', 1, 2, 1]]])
})

test('a deleted zone takes its own lines with it, once the back end agrees', async () => {
  await insertSql('stocktakingZoneRecord', [zoneOf('B'), zoneOf('A')])
  // All three lines have the same SKU, so the deletion has to go by zone: the lines in B and
  // outside zones must survive.
  await insertSql('stocktakingDetail', [countedLine(1, 5, 'A'), countedLine(1, 2, 'B'), countedLine(1, 9)])
  await setSubmitFlag('PD7', true)
  page = await openOrder({ 'InvStockcountManagement/AppZoningDelete': refused('分区A-D1已冻结', 400, 103) })
  await shown('A')
  await page.tap('删除分区', '确定')
  await shown('PC端已冻结，请到PC端解冻！')
  // The refusal leaves all lines in place, which shows that nothing local is removed ahead of the
  // back end's answer.
  expect(await lines()).toHaveLength(3)
  // From here on the back end agrees, and the same taps go through.
  page.replies['InvStockcountManagement/AppZoningDelete'] = null
  await page.tap('删除分区', '确定')
  await settled(async () => expect(await zones()).toEqual([['B', 1, 0]]))
  expect(page.sent('InvStockcountManagement/AppZoningDelete').at(-1)).toEqual({ stockcountId: 7, locationCode: 'A-D1' })
  expect((await lines()).map(([zone]) => zone)).toEqual(['B', ''])
  expect(await selectInformation('stocktakingSubmitRecord')).toEqual([])
})
