import { afterEach, expect, test } from 'vitest'
import { openPage, type Sent } from '#test/openPage'
import './OpinionPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('several styles are audited by their own numbers, which aren’t those of their entries', async () => {
  const entry = { id: 31, skcId: 8, pictureUrl: 'a.jpg', designNo: 'SJ8', checked: true }
  page = await openPage('pages/Buyer/auditOption/auditOption?button=1', {
    storage: { groupsToAudit: [{ id: 5, structName: '夹克', checked: true, pictureUrl: [entry] }] },
    replies: {
      'ProductTask/GetSkcById': ({ fields }: Sent) => ({
        id: Number(fields.id),
        designNo: Number(fields.id) === 8 ? 'SJ8' : 'another style',
        pictureUrl: [{ id: 1, pictureUrl: 'a.jpg' }],
      }),
      'ProductTask/SkcAudit': null,
    },
  })
  await page.tap('通过')
  expect(page.sent('ProductTask/GetSkcById')).toEqual([{ id: '8' }])
  expect(page.requests.find(({ name }) => name === 'ProductTask/SkcAudit')?.body).toMatchObject([{ skcId: 8 }])
})
