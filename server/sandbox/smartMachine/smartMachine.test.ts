import { afterEach, expect, test, vi } from 'vitest'
import { createServer } from '../../app'
import { signIn } from '../testing'

afterEach(() => void vi.useRealTimers().unstubAllEnvs())

async function stuckOrder() {
  const server = createServer({})
  const clerk = await signIn(server, 'rooms')
  const action = (body: object) =>
    server.app.request('/sandbox/rooms/actions', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    })
  const house = async () => (await (await server.app.request('/sandbox/rooms/state')).json())[0]
  const {
    machines: [
      {
        id,
        slots: [{ id: slotId }],
      },
    ],
    robots,
  } = await house()
  await action({ action: 'buy', id, slotId, room: '301 房' })
  const { robotName, id: orderId, orderNo: transCode } = (await house()).orders[0]
  const robot = robots.find(({ name }: { name: string }) => name === robotName)
  await action({ action: 'block', id: robot.id })
  const [{ stockId, ouId, cloudTacticId }] = await clerk('oms:OmsPublicManagement/GetCloudStockListByTransCode', {
    transCode,
  })
  const sendFrom = () =>
    clerk('oms:OmsSoOmniDispatchManagement/UpdateDipatchForSendByTransCode', {
      input: [{ transCode, cloudTacticId, deliveryOuId: ouId, deliveryStockId: stockId }],
    })
  const note = (id: number) => clerk('oms:OmsDnOmniManagement/GetDnOmniResultDtl', { id })
  const operate = (operateType: number) => clerk('auv:AuvOrder/AbnormalOperation', { orderId, operateType })
  return { server, sendFrom, note, operate, order: async () => (await house()).orders[0] }
}

test("a warehouse can't send an order any more after a colleague has sent another robot", async () => {
  const { sendFrom, note, operate, order } = await stuckOrder()
  const [{ id }] = await sendFrom()
  await operate(3)
  expect(await order()).toMatchObject({ orderStatusName: '配送中' })
  expect((await note(id)).soExtDto.businessStatus).toBe(3)
  expect(await sendFrom()).toEqual({ refused: '订单正在配送，不能改到仓库发货' })
})

test('only users who work with rooms can send robots, read their orders or move their goods', async () => {
  const { server } = await stuckOrder()
  const cashier = await signIn(server, 'manager')
  for (const path of [
    'auv:AuvOrder/GetOrderList',
    'auv:AuvOrder/TriggerCreateOrder',
    'invenhub:InvStockingListManagement/QueryStockingList',
    'invenhub:InvMoveInoutManagement/ConfirmWithdrawalWarehouse',
  ]) {
    expect(await cashier(path, { ouId: 71, outOuId: [71] }), path).toEqual({ refused: '没有房务的权限' })
  }
})

test("an early-morning order counts for the house's own day, in any time zone of the server", async () => {
  vi.stubEnv('TZ', 'UTC')
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-04T19:00:00Z') })
  const clerk = await signIn(createServer({}), 'rooms')
  const total = async (date: string) => {
    const day = { ouId: 71, startDate: date, endDate: date, dateType: 0 }
    const { orderSourceData } = await clerk('auv:AuvOrder/GetAppHome', day)
    return orderSourceData.reduce(
      (sum: number, source: { sourceOrderTotal: number }) => sum + source.sourceOrderTotal,
      0,
    )
  }
  const both = async () => [await total('2027/1/4'), await total('2027/1/5')]
  const [before, early] = await both()
  await clerk('auv:AuvOrder/TriggerCreateOrder', {
    ouId: 71,
    missionType: 2,
    coordinateId: 71_000,
    destinationCoordinateId: 71_005,
    productName: '毛巾',
  })
  expect(await both()).toEqual([before, early + 1])
})

test('the warehouse of a house is offered only to that house, and not to shops', async () => {
  const clerk = await signIn(createServer({}), 'rooms')
  const names = async (OuIdList: number[] | '') =>
    (await clerk('basicdata:StockManagement/GetAllForSelect', { OuId: '', Status: 1, OuIdList })).items.map(
      ({ stockName }: { stockName: string }) => stockName,
    )
  expect(await names([71])).toEqual(['西湖宾馆总仓'])
  expect(await names('')).not.toContain('西湖宾馆总仓')
})
