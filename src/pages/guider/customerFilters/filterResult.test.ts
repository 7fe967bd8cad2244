import { expect, test, vi } from 'vitest'
import { openPage } from '#test/openPage'
import { storage } from '#test/storage'
import { events } from '@/platform'
import './FilterResultPage.vue'
import './TagFilterPage.vue'

test('all customers whom a filter has found get the next message too, because none can be ticked', async () => {
  const page = await openPage('/pages/guider/screenResult/screenResult', {
    storage: { Authorization: 'F', guiderMess: { employeeId: 1002 } },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2MemberService/GetMemberListBySerEmployee': { totalCount: 1, items: [{ id: 7, memberName: '王芳' }] },
    },
  })
  events.emit('sentToMany')
  await page.settle()
  await page.tap('开始派送')
  await vi.waitFor(() => expect(page.text()).toContain('发给 1 人'), 10_000)
  page.close()
})

test('ticked tags stay if the filter is confirmed before the tags have come', async () => {
  const page = await openPage('/pages/guider/tagFilter/tagFilter?isQF=1', {
    storage: { Authorization: 'F', guiderMess: { employeeId: 1002 }, tagQFSelect: [5] },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2MemberService/GetAllTags': () => new Promise(() => {}),
    },
  })
  await page.tap('确定筛选')
  expect(storage.get('tagQFSelect')).toEqual([5])
  page.close()
})
