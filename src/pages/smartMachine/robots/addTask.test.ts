import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, type Replies } from '#test/openPage'
import './AddTaskPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  vi.useRealTimers()
  page.close()
})

const placeOf = (id: number) => ({
  id,
  coordinateName: `RM${id}`,
  coordinateAlias: `${id} 房`,
  coordinateTypeStr: 'Location',
  floorName: '1F',
})

const open = async (replies: Replies, kept = {}) =>
  (page = await openPage('/pages/smartMachine/addTask', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' }, ...kept },
    replies: {
      'AuvRobot/GetCabinDoorTypeList': [{ doorNum: 1 }],
      'AuvConfig/GetByOuId': null,
      'AuvMap/GetCoordinates': [placeOf(101), placeOf(102)],
      'AuvOrder/GetOrderList': { items: [], totalCount: 0 },
      ...replies,
    },
  }))

test.each([
  ['listed', { items: [], totalCount: 0 }],
  ['not listed for the whole house', refused('请选择订单')],
])(
  'a second tap sends no second robot, but another room gets its own at once: orders are %s',
  async (_case, orders) => {
    await open({ 'AuvOrder/GetOrderList': orders, 'AuvOrder/TriggerCreateOrder': noConnection() })
    await page.tap('派遣', '目的地', '101 房', '派出机器人', '派出机器人')
    expect(page.sent('AuvOrder/TriggerCreateOrder')).toHaveLength(1)
    await page.tap('目的地', '102 房', '派出机器人')
    expect(page.sent('AuvOrder/TriggerCreateOrder')).toHaveLength(2)
    // No robot has left, so another one may be sent after two minutes.
    vi.setSystemTime(Date.now() + 121_000)
    await page.tap('派出机器人')
    expect(page.sent('AuvOrder/TriggerCreateOrder')).toHaveLength(3)
  },
)

test("no robot is sent while the existing orders can't be loaded", async () => {
  await open({ 'AuvOrder/GetOrderList': noConnection(), 'AuvOrder/TriggerCreateOrder': true })
  await page.tap('派遣', '目的地', '101 房', '派出机器人')
  expect(page.sent('AuvOrder/TriggerCreateOrder')).toEqual([])
})

test('the first robot of a house can be sent, and a password that 派遣 has turned off stays off', async () => {
  await open({
    'AuvConfig/GetByOuId': { isAppEnablePassword: true },
    'AuvOrder/GetOrderList': {},
    'AuvOrder/TriggerCreateOrder': true,
  })
  await page.tap('派遣', '配送', '取物點', '101 房', '目的地', '102 房')
  await page.type('配送物件', '毛巾')
  await page.tap('派出机器人')
  expect(page.sent('AuvOrder/TriggerCreateOrder')).toMatchObject([{ productName: '毛巾', isEnablePassword: false }])
})

test('yesterday’s robot, sent without an answer, isn’t mistaken for today’s', async () => {
  const own = { orderSource: 3, destinationCoordinateAlias: '101 房', productName: '' }
  await open(
    { 'AuvOrder/GetOrderList': { items: [{ id: 9, ...own }], totalCount: 1 }, 'AuvOrder/TriggerCreateOrder': true },
    {
      [`attempt:robotTask:71:${JSON.stringify(own)}`]: {
        note: { ouId: 71, own, known: [] },
        at: Date.now() - 86_400_000,
      },
    },
  )
  await page.tap('派遣', '目的地', '101 房', '派出机器人')
  expect(page.text()).toContain('已经完成')
  await page.tap('确定', '派出机器人')
  expect(page.sent('AuvOrder/TriggerCreateOrder')).toHaveLength(1)
})

test('destinations that couldn’t be loaded are not shown as none, and are asked for with the next tap', async () => {
  await open({ 'AuvMap/GetCoordinates': noConnection() })
  await page.tap('派遣', '目的地')
  expect(page.text()).not.toContain('暂无数据')
  page.replies['AuvMap/GetCoordinates'] = [placeOf(101)]
  await page.tap('目的地', '101 房')
  expect(page.text()).toContain('目的地 * 101 房')
})
