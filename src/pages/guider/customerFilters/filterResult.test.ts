import { expect, test, vi } from 'vitest'
import { openPage } from '#test/openPage'
import { events } from '@/platform'
import './FilterResultPage.vue'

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
