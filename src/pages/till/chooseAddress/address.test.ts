import { expect, test } from 'vitest'
import { chosenAddress } from '@/pos/sale'
import type { Sent } from '#test/backEnd'
import { answers, gold } from '#test/member'
import { join, open, page, shows } from '#test/memberAtTill'
import './AddressPage.vue'
import './SelectAddressPage.vue'

const home = {
  id: 5,
  groupCode: 'G',
  addressTag: '家',
  adAreaLevel1: '浙江省',
  adAreaLevel2: '杭州市',
  adAreaLevel3: '西湖区',
  completeAddress: '文三路 188 号',
  contactPerson: '王芳',
  phone: '',
  mobile: gold.mobile,
  postCode: '310000',
  isDefault: true,
  moblieAreaCode: '86',
  posTage: 10,
  selfShopName: '',
}
const addresses = '/pages/mobilePOS/selectAddress/selectAddress'
const editor = '/pages/mobilePOS/newAddress/newAddress'
const saved = () => page.sent('pos/EditMemberAddress')

async function openWithMember(more = {}) {
  await open({
    'pos/GetAllAddressListByMember': answers(null, { data: [home] }),
    'pos/EditMemberAddress': ({ fields }: Sent) => answers(null, { data: { ...fields, id: Number(fields.id) || 6 } }),
    'AdAreaManagement/GetTreeByAreaId': [{ id: 33, areaName: '浙江省', childItems: [] }],
    ...more,
  })
  await shows('扫描商品开始收银')
  await join(gold.mobile)
  await shows('王芳')
}

test('editing an address starts from its latest version, and leaves the open list unchanged', async () => {
  await openWithMember()
  await page.stack.open(addresses)
  await shows('文三路 188 号')
  page.replies['pos/GetAllAddressListByMember'] = () =>
    answers(null, { data: [{ ...home, contactPerson: '王芳芳', ...saved()[0] }] })
  await page.tap('编辑')
  await shows('编辑地址')
  // The browser keeps this URL, also for the next user.
  expect(page.stack.pages.at(-1)!.address).not.toMatch(/王|139|文三路/)
  await page.type('详细地址', '文三路 190 号')
  await page.tap('保存')
  await shows('已保存。重新打开“选择地址”就能看到')
  const { posTage: _postage, selfShopName: _shop, ...known } = home
  expect(saved()).toMatchObject([
    {
      ...known,
      groupCode: 'demo.com',
      contactPerson: '王芳芳',
      completeAddress: '文三路 190 号',
      memberCardCodeOrMobile: 'VIP7',
    },
  ])
  expect(saved()[0]).not.toHaveProperty('posTage')
  expect(page.text()).toContain('文三路 188 号')
  // The sale gets the new address, even after a tap on the old row.
  await page.tap('文三路 188 号')
  expect(chosenAddress.get()).toMatchObject({ id: 5, completeAddress: '文三路 190 号' })
})

test("a new address names its missing fields, and isn't filled from a record in the link", async () => {
  await openWithMember()
  await page.stack.open(
    `${editor}?item=${encodeURIComponent('{"contactPerson":"别人","memberCardCodeOrMobile":"VIP9"}')}`,
  )
  await page.tap('保存')
  await shows('请输入姓名')
  await page.type('联系人', '王建国')
  await page.type('联系电话', '13700000011')
  await page.type('详细地址', '江南大道 20 号')
  await page.tap('所在地区', '浙江省')
  await page.tap('保存')
  expect(saved()).toMatchObject([
    { id: 0, contactPerson: '王建国', adAreaLevel1: '浙江省', isDefault: false, memberCardCodeOrMobile: 'VIP7' },
  ])
  await shows('已保存')
  expect(page.stack.pages).toHaveLength(1)
})
