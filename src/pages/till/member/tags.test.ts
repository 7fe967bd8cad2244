import { expect, test } from 'vitest'
import { answers, gold } from '#test/member'
import { enter, join, open, page, shows } from '#test/memberAtTill'
import './TagsPage.vue'

test('adding a tag to a member keeps the tags that a colleague has added since', async () => {
  const tag = (id: number, tagName: string, isSelected = false) => ({ id, tagName, tagTypeid: 1, isSelected })
  const groups = (hasColleagues: boolean) =>
    answers(null, {
      data: [
        { tagGroupName: '喜好', tags: [tag(1, '深色', true), tag(2, '羊毛', hasColleagues), tag(3, '长款')] },
        // Head office has made a group, and no tag in it yet.
        { tagGroupName: '尺码', tags: null },
      ],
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

test("tags can't be saved if the service doesn't mark the member's own, so none are lost", async () => {
  const data = [{ tagGroupName: '喜好', tags: [{ id: 1, tagName: '深色', tagTypeid: 1 }] }]
  await open({ 'pos/SearchTagGroupAndTags': answers(null, { data }) })
  await join(gold.mobile)
  void page.stack.open('/pages/mobilePOS/member/addTag/addTag?type=pos')
  await shows('深色')
  expect(page.text()).not.toContain('保存')
})
