import { afterEach, expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import { device } from '@/platform'
import './StaffList.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('staff can be filtered by shop, and another organisation clears that filter', async () => {
  device.isPad = false
  const anna = {
    id: 7,
    ouId: 3,
    employeeName: '欧阳静',
    employeeCode: 'E7',
    mobile: '13900131014',
    moblieAreaCode: '86',
    employeeType: ['店长'],
    employeeShopNames: '解放路店',
    status: true,
    statusTValue: '在职',
    enableStatus: 1,
    enableStatusTValue: '启用',
  }
  page = await openPage('pages/BasicData/BasicMoudle/StaffData/staffDataList', {
    replies: {
      'EmployeeManagement/GetAll': { items: [anna], totalCount: 1 },
      'ShopManagement/GetAllForSelect': { items: [{ id: 12, shopName: '湖滨店' }], totalCount: 1 },
      'OuManagement/GetTreeWithOuType': [
        { id: 3, ouName: '示范零售' },
        { id: 4, ouName: '华东公司' },
      ],
    },
  })
  const asked = () => page.sent('EmployeeManagement/GetAll').at(-1) as object
  for (const known of ['阳静', '+86 13900131014', '解放路店', '店长']) expect(page.text()).toContain(known)

  await page.tap('停用')
  expect(asked()).toMatchObject({ employeeStatus: 0, ouId: [3] })
  await page.tap('全部', '筛选', '店铺全部', '湖滨店', '保存（1）', '确定')
  expect(asked()).toMatchObject({ employeeStatus: '', shopId: [12] })
  expect(page.sent('ShopManagement/GetAllForSelect')).toMatchObject([{ ouIdList: [3], routeName: 'staff' }])
  expect(asked()).not.toHaveProperty('shopNames')
  await page.tap('筛选', '业务组织', '示范零售', '华东公司', '保存（1）', '确定')
  expect(asked()).toMatchObject({ ouId: [4], shopId: [] })
})
