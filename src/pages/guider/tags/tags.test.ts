import { expect, test } from 'vitest'
import { noConnection, openPage } from '#test/openPage'
import './TagsPage.vue'

test('tags can be removed, those not offered stay, and ticks survive a lost answer and a refresh', async () => {
  const save = 'GuiderV2MemberService/AddMemberTags'
  const [liked, sale, automatic] = ['喜欢新品', '只看折扣', '高消费'].map((tagName, index) => ({
    id: index + 1,
    tagName,
  }))
  const page = await openPage('/pages/guider/tags/tags?tags=%5B%221%22%2C3%5D&id=7', {
    storage: { Authorization: 'G', guiderMess: { employeeId: 1002 } },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2MemberService/GetMemberInfo': { tagList: [automatic, liked] },
      'GuiderV2MemberService/GetAllTags': [
        { tagGroupName: '喜好', tagList: [liked, sale] },
        { tagGroupName: '空', tagList: [] },
      ],
      [save]: noConnection(),
    },
  })
  expect(page.text()).not.toContain('空')
  await page.tap('喜欢新品', '只看折扣', '保存')
  expect(page.sent(save)).toEqual([
    {
      memberId: '7',
      tagList: [
        { tagId: 2, tagName: '只看折扣' },
        { tagId: 3, tagName: '高消费' },
      ],
    },
  ])
  const ticks = () => ['喜欢新品', '只看折扣'].map((name) => page.find(name).getAttribute('aria-checked'))
  expect(ticks()).toEqual(['false', 'true'])

  // A tag that wasn't offered before starts as the member has it.
  page.replies['GuiderV2MemberService/GetAllTags'] = [{ tagGroupName: '喜好', tagList: [liked, sale, automatic] }]
  for (const [type, clientY] of Object.entries({ touchstart: 0, touchmove: 200, touchend: 200 }))
    document
      .querySelector('.page-body')!
      .dispatchEvent(Object.assign(new Event(type), { touches: [{ clientX: 0, clientY }] }))
  await page.settle()
  expect(page.sent('GuiderV2MemberService/GetAllTags')).toHaveLength(2)
  expect(ticks()).toEqual(['false', 'true'])
  expect(page.find('高消费').getAttribute('aria-checked')).toBe('true')
  page.close()
})
