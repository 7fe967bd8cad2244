import { afterEach, expect, test, vi } from 'vitest'
import { openPage, storeUser, type Replies } from '#test/openPage'
import { answers, gold, memberShop } from '#test/member'
import { login, shop } from '#test/till'
import './TagsPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
const open = async (replies: Replies = {}) => {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...shop, ...memberShop, ...replies },
    storage: { posLogin: login },
  })
}
afterEach(() => page.close())

const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
async function enter(code: string) {
  // Sooner, it would be the same piece read twice.
  await new Promise((resolve) => setTimeout(resolve, 320))
  await page.type('扫描或输入条码', code)
  await page.tap('查询')
}
async function join(code: string) {
  await page.tap('卡号/手机号登入')
  await page.type('请录入会员卡号或手机号', code)
  await page.tap('确定')
}

test('a tag that the till gives a member leaves those that a colleague has given her since', async () => {
  const tag = (id: number, tagName: string, isSelected = false) => ({ id, tagName, tagTypeid: 1, isSelected })
  const groups = (hasColleagues: boolean) =>
    answers(null, {
      data: [{ tagGroupName: '喜好', tags: [tag(1, '深色', true), tag(2, '羊毛', hasColleagues), tag(3, '长款')] }],
    })
  await open({ 'pos/SearchTagGroupAndTags': groups(false), 'pos/MemberCoverTags': answers(null) })
  await enter('6901')
  await join(gold.mobile)
  await shows('80.00')
  void page.stack.open('/pages/mobilePOS/member/addTag/addTag?type=pos')
  await shows('长款')
  await page.tap('长款')
  page.replies['pos/SearchTagGroupAndTags'] = groups(true)
  await page.tap('保存')
  await shows('标签已保存')
  expect(page.sent('pos/MemberCoverTags')).toMatchObject([{ memberCardCode: 'VIP7', tagIds: [1, 2, 3] }])
})
