import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused } from '#test/openPage'
import { device } from '@/platform'
import './SupplierList.vue'

const rows = [
  { id: 7, ouId: 3, contactCode: 'GY7', contactName: '柯桥纺织', status: 1 },
  { id: 8, ouId: 4, contactCode: 'GY8', contactName: '新苏面料', status: 0 },
]
const service = 'ContactSupplierManagement'
let page: Awaited<ReturnType<typeof openPage>>
async function open(isPad = false) {
  device.isPad = isPad
  page = await openPage('pages/BasicData/BasicMoudle/supplierData/supplierDataList', {
    replies: {
      [`${service}/GetAllSupplier`]: { items: rows, totalCount: 2 },
      [`${service}/BatchDelete`]: null,
      'OuManagement/GetTreeWithOuType': [
        { id: 3, ouName: '示范零售' },
        { id: 4, ouName: '华东公司' },
      ],
      'OpAreaManagement/GetTreeByOuId': [{ id: 11, areaName: '浙江省' }],
    },
  })
}
const asked = () => page.sent(`${service}/GetAllSupplier`).at(-1)
afterEach(() => page.close())

test('tab, search and organisation filter suppliers, and another organisation clears the area', async () => {
  await open()
  expect(asked()).toMatchObject({
    ouIds: [3],
    filter: '',
    status: '',
    routeName: 'supplier',
    SkipCount: 0,
    MaxResultCount: 20,
  })
  await page.tap('停用')
  expect(asked()).toMatchObject({ status: 0 })
  await page.tap('全部')
  await page.type('名称/编码', '柯桥')
  await page.tap('搜索')
  expect(asked()).toMatchObject({ filter: '柯桥', status: '' })

  await page.tap('筛选', '业务地区', '浙江省', '保存（1）', '确定')
  expect(asked()).toMatchObject({ opAreaId: [11], opAreaIdsName: '浙江省' })
  await page.tap('筛选', '业务组织', '示范零售', '华东公司', '保存（1）', '确定')
  expect(asked()).toMatchObject({ ouIds: [4], ouName: '华东公司', opAreaId: [], opAreaIdsName: '' })
})

test('several suppliers can be deleted together, and stay ticked if the back end refuses', async () => {
  await open()
  await page.tap('编辑', '删除 (0)')
  expect(page.text()).toContain('请选择数据')
  await page.tap('柯桥纺织', '新苏面料')
  page.replies[`${service}/BatchDelete`] = refused('柯桥纺织有采购单据，不能删除')
  await page.tap('删除 (2)')
  expect(page.text()).toContain('确定是否删除该供应商资料')
  const confirm = () =>
    [...document.querySelectorAll<HTMLElement>('button')]
      .filter(({ textContent }) => /^删除 \(\d\)$/.test(textContent!.trim()))
      .at(-1)!
      .click()
  confirm()
  await vi.waitFor(() => expect(page.text()).toContain('不能删除'))
  expect(page.text()).toContain('删除 (2)')

  // One supplier was deleted, although no response arrived. The app finds this out from the list.
  page.replies[`${service}/BatchDelete`] = noConnection()
  page.replies[`${service}/GetAllSupplier`] = { items: rows.slice(1), totalCount: 1 }
  await page.tap('删除 (2)')
  confirm()
  await vi.waitFor(() => expect(page.text()).not.toContain('柯桥纺织'))

  page.replies[`${service}/BatchDelete`] = null
  await page.tap('删除 (1)')
  confirm()
  await vi.waitFor(() => expect(page.text()).toContain('删除成功'))
  expect(page.requests.findLast(({ name }) => name === `${service}/BatchDelete`)!.body).toEqual([{ id: 8, ouId: 4 }])
})

test('deleting suppliers first shows a colleague’s changes, and skips suppliers that are gone', async () => {
  await open()
  await page.tap('编辑', '柯桥纺织', '新苏面料')
  page.replies[`${service}/GetAllSupplier`] = { items: [{ ...rows[1], status: 1 }], totalCount: 1 }
  await page.tap('删除 (2)')
  await vi.waitFor(() => expect(page.text()).toContain('新苏面料 已修改'))
  expect(page.text()).not.toContain('柯桥纺织')
  await page.tap('仍然删除')
  await vi.waitFor(() => expect(page.text()).toContain('确定是否删除该供应商资料'))
  await page.tap('取消')
  expect(page.sent(`${service}/BatchDelete`)).toEqual([])
})

test('on a tablet the record beside the list closes when it is deleted', async () => {
  await open(true)
  await vi.waitFor(() => expect(page.stack.top!.panes.get('right')!.top!.query.number('id')).toBe(7))
  await page.tap('编辑', '柯桥纺织', '删除 (1)')
  await vi.waitFor(() => expect(page.text()).toContain('确定是否删除该供应商资料'))
  ;[...document.querySelectorAll<HTMLElement>('button')]
    .filter(({ textContent }) => textContent?.trim() === '删除 (1)')
    .at(-1)!
    .click()
  await vi.waitFor(() => expect(page.stack.top!.panes.get('right')!.top).toBeUndefined())
  device.isPad = false
})
