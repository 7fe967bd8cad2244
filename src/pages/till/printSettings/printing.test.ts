import { afterEach, expect, test, vi } from 'vitest'
import { POSCounterPrintList } from '@/pos/counter'
import { openPage, refused, storeUser, type Sent } from '#test/openPage'
import { login } from '#test/till'
import { storage } from '#test/storage'

const folder = '/pages/mobilePOS/POSPrintingConfiguration'
const kitchen = {
  id: 5,
  templateType: 1,
  printScene: '后厨小票',
  appPrintType: 8,
  appPrintPort: '10.0.0.1',
  appTemplateName: '水吧',
  printCount: 1,
  productIds: [7],
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  delete window.nativeShell
  page.close()
})

test('a kitchen printer needs an address, and its saved settings apply even if reloading fails', async () => {
  let asked = 0
  const count = { ...kitchen, printCount: 3 }
  page = await openPage(`${folder}/POSPrintingList/POSPrintingList`, {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      // A colleague has changed the copies since the page opened.
      'SdCounter/GetCounterPrintList': () => (++asked > 3 ? refused('维护中') : [asked > 2 ? count : kitchen]),
      'SdCounter/UpdateCounterPrintItem': 5,
    },
  })
  await page.tap('后厨小票')
  await vi.waitFor(() => page.find('汉印打印机网络版'))
  await page.tap('汉印打印机网络版')
  expect(page.text()).not.toContain('蓝牙打印')
  await page.tap('商米打印机网络版')
  await page.type('打印机IP', '')
  await page.tap('保存')
  expect([page.text().includes('请输入打印机ip'), page.sent('SdCounter/UpdateCounterPrintItem')]).toEqual([true, []])
  await page.type('打印机IP', '10.0.0.2')
  await page.tap('保存')
  expect(page.sent('SdCounter/UpdateCounterPrintItem')).toMatchObject([
    { ...count, appPrintType: 10, appPrintPort: '10.0.0.2', printTypeArr: [{ code: 8 }, { code: 10 }] },
  ])
  await vi.waitFor(() => expect(asked).toBe(4))
  expect(POSCounterPrintList.now()).toMatchObject([{ id: 5, appPrintType: 10, appPrintPort: '10.0.0.2' }])
})

test('a print setting that gets a new id when it is saved can be changed again', async () => {
  let saved: object = kitchen
  page = await openPage(`${folder}/POSPrintingList/POSPrintingList`, {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      'SdCounter/GetCounterPrintList': () => [saved],
      'SdCounter/UpdateCounterPrintItem': ({ fields }: Sent) => ((saved = { ...fields, id: 6 }), 6),
    },
  })
  await page.tap('后厨小票')
  for (const address of ['10.0.0.2', '10.0.0.3']) {
    await page.type('打印机IP', address)
    await page.tap('保存')
    await vi.waitFor(() => expect(saved).toMatchObject({ appPrintPort: address }))
  }
  expect(page.sent('SdCounter/UpdateCounterPrintItem')).toMatchObject([{ id: 5 }, { id: 6 }])
})

test('a template for the print service keeps its name when it is saved', async () => {
  let saved: object = { ...kitchen, templateType: 2, printScene: '点餐小票', appPrintType: 4, appTemplateName: '' }
  page = await openPage(`${folder}/POSPrintingList/POSPrintingList`, {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      'SdCounter/GetCounterPrintList': () => [saved],
      'SdCounter/UpdateCounterPrintItem': ({ fields }: Sent) => ((saved = fields), 5),
      'SdPosConfig/GetTemplateList': [{ id: 9, templateName: '堂食小票' }],
    },
  })
  await page.tap('点餐小票')
  await page.tap('打印模板')
  await page.tap('堂食小票')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('保存成功'))
  expect(page.text()).toMatch(/打印模板 堂食小票/)
})

test('a printer that doesn’t answer isn’t chosen; the one before stays', async () => {
  const radio = {
    open: async () => {},
    close: async () => {},
    stopSearch: async () => {},
    disconnect: vi.fn(async (_deviceId: string) => {}),
    connected: async () => ['P1'],
    search: async (found: (device: object) => void) =>
      [
        { deviceId: 'X', name: '' },
        { deviceId: 'P2', name: '新打印机' },
        { deviceId: 'P2', name: '新打印机' },
      ].forEach(found),
    connect: () => Promise.reject({ errCode: 10_003 }),
  }
  window.nativeShell = { plugins: { Bluetooth: radio } }
  page = await openPage('/pages/Buyer/blueTooth/blueTooth?printerType=barPrint', {
    storage: { barPrintdeviceId: 'P1', barPrintdeviceName: '旧打印机' },
  })
  await page.tap('搜索蓝牙设备')
  expect(page.text().match(/新打印机/g)).toHaveLength(1)
  await page.tap('新打印机')
  await vi.waitFor(() => expect(page.text()).toContain('连接蓝牙设备失败，请重试'))
  expect([storage.get('barPrintdeviceId'), page.text().includes('旧打印机'), storage.get('posdeviceId')]).toEqual([
    'P1',
    true,
    undefined,
  ])
  // The printer only counts as disconnected when other tills can reach it.
  radio.disconnect.mockRejectedValueOnce({ errCode: 10_006 })
  await page.tap('断开蓝牙')
  await vi.waitFor(() => expect(page.text()).toContain('断开蓝牙失败'))
  expect(storage.get('barPrintdeviceId')).toBe('P1')
  await page.tap('断开蓝牙')
  await vi.waitFor(() => expect(page.text()).toContain('断开蓝牙成功'))
  expect(radio.disconnect).toHaveBeenLastCalledWith('P1')
  expect([storage.get('barPrintdeviceId'), page.text().includes('暂未连接蓝牙设备')]).toEqual([undefined, true])
})

test('the print settings say at once when this device lacks the chosen printer', async () => {
  page = await openPage(`${folder}/printSetting/printSetting`, {
    user: storeUser,
    replies: {
      'SdPosConfig/getInfo': { items: [{ id: 5, printerType: 4, posIp: 'pc' }] },
      'SdPosConfig/GetTemplateList': [],
    },
  })
  await page.tap('C-lodop打印', '商米收银机内置打印')
  expect(page.text()).toContain('本设备没有这种打印机')
})
