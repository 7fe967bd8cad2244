import { expect, test } from 'vitest'
import { noConnection, openPage } from '../../../../tests/support/openPage'
import './OrderPage.vue'
import { machineParams } from './pending'

test.each([
  ['is known', { noteId: 5 }, { transStatus: 6 }],
  ['had no answer', { orderNo: 'RW1' }, { soExtDto: { businessStatus: 7 } }],
])(
  'an order whose goods have left the warehouse is resubmitted only until it goes on: its note %s',
  async (_case, note, gone) => {
    const order = (orderStatusName: string) => ({
      items: [
        {
          id: 601,
          orderNo: 'RW1',
          orderSource: 2,
          operateButtonTypeIds: [4],
          fieldId: 71,
          details: [],
          orderStatusName,
        },
      ],
      totalCount: 1,
    })
    const page = await openPage('/pages/smartMachine/deliveryDetail?orderId=601', {
      storage: {
        RoomServiceParams: { id: 71, ouName: '西湖宾馆' },
        'machineParams:601': { operateType: 4, orderId: 601, ouId: 71, ...note },
      },
      replies: {
        'AuvOrder/GetOrderList': order('异常'),
        'AuvOrder/GetOrderLogList': { items: [], totalCount: 0 },
        'AuvOrder/GetOrderTrackList': { items: [], totalCount: 0 },
        'AuvConfig/GetByOuId': null,
        'OmsDnOmniManagement/DnOmniResult': {
          items: [
            { id: 4, transCode: 'RW10' },
            { id: 5, transCode: 'RW1' },
          ],
          totalCount: 2,
        },
        'OmsDnOmniManagement/GetDnOmniResultDtl': gone,
        'AuvOrder/AbnormalOperation': noConnection(),
      },
    })
    expect(page.text()).toContain('商品已经从仓库发出')
    expect(page.text()).not.toContain('机器人仓库配送')
    page.replies['AuvOrder/GetOrderList'] = order('配送中')
    await page.tap('重新提交')
    expect(page.sent('AuvOrder/AbnormalOperation')).toHaveLength(1)
    expect(page.text()).toContain('机器人仓库配送')
    expect(machineParams.of('601').get()).toBeUndefined()
    expect(page.sent('OmsDnOmniManagement/GetDnOmniResultDtl').every(({ id }) => Number(id) === 5)).toBe(true)
    page.close()
  },
)

test('the question before an order is cancelled has the buttons 返回 and 取消订单', async () => {
  const order = {
    id: 601,
    orderNo: 'RW1',
    operateButtonTypeIds: [42, 33],
    fieldId: 71,
    details: [],
    orderStatusName: '异常',
  }
  const page = await openPage('/pages/smartMachine/deliveryDetail?orderId=601', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' } },
    replies: {
      'AuvOrder/GetOrderList': { items: [order], totalCount: 1 },
      'AuvOrder/GetOrderLogList': { items: [], totalCount: 0 },
      'AuvOrder/GetOrderTrackList': { items: [], totalCount: 0 },
      'AuvConfig/GetByOuId': null,
      'AuvOrder/AbnormalOperation': null,
    },
  })
  const buttons = () => [...document.querySelectorAll('.dialog footer button')].map(({ textContent }) => textContent)
  await page.tap('人工配送')
  expect(buttons()).toEqual(['取消', '确定'])
  await page.tap('取消', '取消订单')
  expect(page.text()).toContain('请前往机器人现场排除异常')
  expect(buttons()).toEqual(['返回', '取消订单'])
  await page.tap('取消订单')
  expect(page.sent('AuvOrder/AbnormalOperation')).toHaveLength(1)
  page.close()
})

test('an order offers no other step while it is unknown whether the warehouse has sent its goods', async () => {
  const order = {
    id: 601,
    orderNo: 'RW1',
    operateButtonTypeIds: [4],
    fieldId: 71,
    details: [],
    orderStatusName: '异常',
  }
  const page = await openPage('/pages/smartMachine/deliveryDetail?orderId=601', {
    storage: {
      RoomServiceParams: { id: 71, ouName: '西湖宾馆' },
      'machineParams:601': { operateType: 4, orderId: 601, ouId: 71, noteId: 5 },
    },
    replies: {
      'AuvOrder/GetOrderList': { items: [order], totalCount: 1 },
      'AuvOrder/GetOrderLogList': { items: [], totalCount: 0 },
      'AuvOrder/GetOrderTrackList': { items: [], totalCount: 0 },
      'AuvConfig/GetByOuId': null,
      'OmsDnOmniManagement/GetDnOmniResultDtl': noConnection(),
    },
  })
  expect(page.text()).toContain('还不知道商品是否已经发出')
  expect(page.text()).not.toMatch(/机器人仓库配送|完成/)
  page.replies['OmsDnOmniManagement/GetDnOmniResultDtl'] = { transStatus: 6, soExtDto: { businessStatus: 5 } }
  await page.tap('再查一次')
  expect(page.text()).toContain('机器人仓库配送')
  page.close()
})

test('warehouses that the service lists only by their ids are offered by their names', async () => {
  const order = { id: 601, orderNo: 'RW1', orderSource: 2, operateButtonTypeIds: [4], fieldId: 71, details: [] }
  const page = await openPage('/pages/smartMachine/deliveryDetail?orderId=601', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' } },
    replies: {
      'AuvOrder/GetOrderList': { items: [order], totalCount: 1 },
      'AuvOrder/GetOrderLogList': { items: [], totalCount: 0 },
      'AuvOrder/GetOrderTrackList': { items: [], totalCount: 0 },
      'AuvConfig/GetByOuId': null,
      'OmsPublicManagement/GetCloudStockListByTransCode': [8, 9].map((stockId) => ({
        cloudTacticId: 1,
        ouId: 3,
        stockId,
      })),
      'StockManagement/GetAllForSelect': { items: [{ id: 8, stockName: '东仓' }], totalCount: 1 },
    },
  })
  await page.tap('机器人仓库配送', '确定', '东仓')
  expect(page.text()).toContain('从 东仓 发货？')
  page.close()
})
