import { afterEach, expect, test } from 'vitest'
import { officeUser, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'

const settings = 'pages/inv/rearCompartmentSettings/rearCompartmentSettingsList'
const save = 'InvMoveRecordManagment/UpdateRecordUser'
const replies: Replies = {
  'InvMoveRecordManagment/InitOrQueryUser': { ouId: 31, stockId: 21, stockName: '人民路店仓', typeId: 0 },
  'OuManagement/GetOusByTypePage': { items: [{ id: 31, ouName: '华东公司' }], totalCount: 1 },
  [save]: null,
}
let page: Awaited<ReturnType<typeof openPage>>
const pick = async (row: string, key: string, data: object) => {
  await page.tap(row)
  storage.set('selectResult', { key, data })
  await page.stack.back()
  await page.settle()
}
afterEach(() => page.close())

test('an office user can choose the warehouse of a new device', async () => {
  const device = { ouId: 31, stockId: null, stockName: null, typeId: 0 }
  const found = { ...replies, 'InvMoveRecordManagment/InitOrQueryUser': device }
  page = await openPage(settings, { user: officeUser, replies: found })
  await pick('仓库', 'stock', { id: 22, stockName: '滨江店仓' })
  await page.tap('保存')
  expect(page.sent(save)).toMatchObject([{ stockId: 22, ouId: 31 }])
})

test('the office moves a device to another warehouse', async () => {
  page = await openPage(settings, { user: officeUser, replies })
  expect(page.text()).toContain('华东公司 仓库 人民路店仓')
  await pick('组织', 'outOu', { id: 32, ouName: '华南公司' })
  // The page of the types saves the warehouse too.
  for (const way of ['类型', '保存']) {
    await page.tap(way)
    expect([page.text().includes('请选择仓库'), page.sent(save), page.stack.pages.length]).toEqual([true, [], 1])
  }
  await pick('仓库', 'stock', { id: 22, stockName: '滨江店仓' })
  await page.tap('保存')
  const equipmentCode = storage.get('deviceId')
  expect(equipmentCode).toMatch(/^[0-9a-f]{32}$/)
  expect(page.sent(save)).toEqual([{ equipmentCode, userId: 101, groupId: 1, typeId: 0, stockId: 22, ouId: 32 }])
})

test('a store user can change only the type of the device, and then returns to the settings', async () => {
  page = await openPage(settings, { user: storeUser, replies: { ...replies, [save]: refused('设备已停用') } })
  await page.tap('组织', '类型', '后仓', '保存')
  expect([page.text().includes('设备已停用'), page.stack.pages.length]).toEqual([true, 2])
  page.replies[save] = null
  await page.tap('保存')
  expect(page.sent(save).at(-1)).toMatchObject({ typeId: 1, stockId: 21, ouId: 31 })
  expect(page.stack.pages.map(({ route }) => route)).toEqual([settings])
})

test("a store user's device moves to the warehouse of the shop that the user has switched to", async () => {
  const CurrentShop = { id: 12, name: '解放路店', code: 'S12', stockId: 22, stockName: '解放路店仓' }
  page = await openPage(settings, {
    user: storeUser,
    storage: { CurrentShop },
    replies: {
      ...replies,
      'InvMoveRecordManagment/InitOrQueryUser': { ouId: 3, stockId: 21, stockName: '人民路店仓', typeId: 1 },
    },
  })
  expect(page.text()).toContain('仓库 解放路店仓 类型 后仓')
  expect(page.sent(save)).toMatchObject([{ typeId: 1, stockId: 22, ouId: 3 }])
})

test("leaving the settings asks first when a chosen warehouse hasn't been saved", async () => {
  page = await openPage(settings, { user: officeUser, replies })
  expect(await page.stack.mayClear()).toBe(true)
  await pick('仓库', 'stock', { id: 22, stockName: '滨江店仓' })
  const leaving = page.stack.mayClear()
  await page.settle()
  expect(page.text()).toContain('数据未保存,是否退出')
  await page.tap('继续编辑', '保存')
  expect([await leaving, await page.stack.mayClear()]).toEqual([false, true])
})
