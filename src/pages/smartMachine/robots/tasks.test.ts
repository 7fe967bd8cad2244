import { expect, test, vi } from 'vitest'
import { noConnection, openPage } from '#test/openPage'
import './TasksPage.vue'

test('the lists of robot tasks and of devices with problems keep refreshing after a failed request', async () => {
  const every = vi.spyOn(globalThis, 'setInterval')
  const page = await openPage('/pages/smartMachine/deliveryTask', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' } },
    replies: { 'AuvOrder/GetOrderList': noConnection(), 'AuvDeviceException/GetAll': { items: [] } },
  })
  const look = every.mock.calls.find(([, pause]) => pause === 10_000)![0] as () => void
  page.replies['AuvOrder/GetOrderList'] = { items: [{ id: 1, productName: '牙刷' }], totalCount: 1 }
  page.replies['AuvDeviceException/GetAll'] = { items: [{ id: 2, deviceName: '机器人 2' }] }
  for (let round = 0; round < 6; round++) look()
  await vi.waitFor(() => expect(page.text()).toMatch(/机器人 2.*牙刷/))
  expect(page.sent('AuvOrder/GetOrderList')).toHaveLength(2)
  page.close()
})
