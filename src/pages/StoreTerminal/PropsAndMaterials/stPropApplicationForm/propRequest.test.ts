import { afterEach, expect, test } from 'vitest'
import { refused } from '#test/backEnd'
import { openPage, storeUser } from '#test/openPage'
import { header, line } from '#test/propRequest'
import './PropPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test('a quantity that is refused after the address was saved stays as it was typed', async () => {
  let stored = header
  page = await openPage(
    'pages/StoreTerminal/PropsAndMaterials/stPropApplicationForm/stPropApplicationFormDetail?id=7',
    {
      user: storeUser,
      storage: { CurrentShop: { id: 11, code: 'S11', name: '人民路店' } },
      replies: {
        'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Send: true },
        'AdAreaManagement/GetListByAdAreaId': [],
        'AuditLog/GetAuditFlowLog': [],
        'StPropApplicationForm/Get': () => stored,
        'stPropApplicationForm/GetReqDtl': { items: [line], totalCount: 1 },
        'StPropApplicationForm/AddOrUpdateReqDtl': refused('射灯 库存不足'),
        'stPropApplicationForm/Update': ({ fields }: { fields: typeof header }) =>
          void (stored = { ...stored, reqConsignee: fields.reqConsignee, modifiedTime: '2026-12-24T02:00:00Z' }),
      },
    },
  )
  await page.tap('人民路 1 号')
  await page.type('地址', '解放路 2 号')
  await page.tap('确定')
  await page.type('射灯', '9')
  await page.tap('保存')
  expect(stored.reqConsignee.completeAddress).toBe('解放路 2 号')
  expect(page.text()).toContain('库存不足')
  expect((page.find('射灯').querySelector('input') ?? (page.find('射灯') as HTMLInputElement)).value).toBe('9')
})
