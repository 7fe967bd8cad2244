import { afterEach, expect, test } from 'vitest'
import { openPage, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import './OpinionPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('styles are audited by their own ids, not by the ids of their list entries', async () => {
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

test('remarks typed for an earlier audit are offered only for the same styles', async () => {
  const address = 'pages/Buyer/auditOption/auditOption?button=1'
  const ticked = (...ids: number[]) => [
    {
      id: 5,
      structName: '夹克',
      checked: true,
      pictureUrl: ids.map((skcId) => ({ id: skcId, skcId, pictureUrl: '', designNo: `SJ${skcId}`, checked: true })),
    },
  ]
  page = await openPage(address, { storage: { groupsToAudit: ticked(1, 2) } })
  await page.type('备注 SJ1', '领口')
  window.dispatchEvent(new Event('pagehide'))
  const name = `typed:1,2 ${address}`
  const left = { [name]: storage.get(name) }
  page.close()
  page = await openPage(address, { storage: { ...left, groupsToAudit: ticked(8) } })
  expect(page.text()).not.toContain('继续填写')
  page.close()
  page = await openPage(address, { storage: { ...left, groupsToAudit: ticked(1, 2) } })
  await page.tap('继续填写')
  expect((page.find('备注 SJ1') as HTMLTextAreaElement).value).toBe('领口')
})
