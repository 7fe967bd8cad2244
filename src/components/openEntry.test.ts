import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { definePages, hideToast, pages, registerPages } from '@/platform'
import { shownToast } from '@/platform/feedback/toast'
import { session, settings } from '@/api'
import { officeUser } from '#test/openPage'
import { storage } from '#test/storage'
import { canOpenEntry, openEntry } from './openEntry'

const nothing = async () => ({ default: { render: () => null } })
beforeAll(() => registerPages(definePages('pages/entryTest', { known: { load: nothing, moduleCode: 'entryTest' } })))

const opened = vi.fn(async () => true)
beforeEach(() => {
  localStorage.clear()
  hideToast()
  opened.mockClear()
  vi.spyOn(pages, 'openOwn').mockImplementation(opened)
  settings.trustedHosts = ['https://r.test']
  session.user.value = { ...officeUser, userId: 7, groupId: 8, platformType: 2, id: 9 }
})

const webPage = '/pages/webviewContainer/webviewContainer'
const web = `${webPage}?link=https://r.test/a?b=1`
const report = (fineRptParm?: string) => ({ isFinerpt: 3, finerptUrl: 'https://r.test/a?b=1', fineRptParm })

test.each([
  [
    'the partner app',
    'appWdz',
    { ...report('userId'), finerptUrl: 'https://w.test/?x=1' },
    '/pages/webviewContainerWdz/webviewContainerWdz?link=https://w.test/?x=1',
  ],
  [
    'a report with the values of the first group, in its order',
    'entryTest',
    report('{platfrom}-{userId}/{groupId}'),
    `${web}&platformType=2&userId=7`,
  ],
  ['only names that are known as they are spelt', 'r', report('{platform}-groupId-ouId'), `${web}&groupId=8&ouId=9`],
  ['a report without a shop or a customer', 'r', report('{storeId}-{customerId}'), `${web}&storeId=&customerId=0`],
  ['a report that wants nothing', 'r', report(), web],
  [
    'a report whose other fields are empty',
    'r',
    { isFinerpt: 3, finerptUrl: null, fineRptParm: null },
    `${webPage}?link=`,
  ],
  [
    'a stranger’s report, which doesn’t learn who asks',
    'r',
    { ...report('{userId}-{ouId}'), finerptUrl: 'https://elsewhere.test/a' },
    '/pages/webviewContainer/webviewContainer?link=https://elsewhere.test/a',
  ],
  [
    'a list whose bar has another colour',
    'r',
    { isFinerpt: 3, finerptUrl: 'https://r.test/visitBaby/activityList' },
    '/pages/webviewContainer/webviewContainer?link=https://r.test/visitBaby/activityList&color=%23FFF8F4',
  ],
  [
    'one of the chain’s web pages, where the app has none',
    'r',
    { finerptUrl: 'https://c.test/#/retailData' },
    '/pages/h5Entry/h5Entry?src=https://c.test/#/retailData',
  ],
  [
    'a module with a page, whatever the web has',
    'entryTest',
    { finerptUrl: 'https://c.test/#/retailData' },
    '/pages/entryTest/known',
  ],
  [
    'a module with a page, whose other fields are empty',
    'entryTest',
    { url: null, router: null },
    '/pages/entryTest/known',
  ],
  ['the page that a function names by its key', 'SCM01', { url: 'entryTest' }, '/pages/entryTest/known'],
  [
    'or by its address',
    'SCM01',
    { url: null, router: '/pages/entryTest/known', goToUrl: null },
    '/pages/entryTest/known',
  ],
])('a menu entry opens %s', async (_what, code, entry, address) => {
  await openEntry(entry, code)
  expect(opened).toHaveBeenCalledWith(address)
})

test('a report gets the present shop and customer, and an entry without a page is unlisted and shows a message', async () => {
  storage.set('CurrentShopID', 11)
  storage.set('ContactDetail', { id: 501, contactCode: 'K', contactName: 'K' })
  await openEntry(report('storeId-customerId'), 'r')
  expect(opened).toHaveBeenCalledWith(`${web}&storeId=11&customerId=501`)

  opened.mockClear()
  await openEntry({}, 'nobody')
  expect(opened).not.toHaveBeenCalled()
  expect(shownToast.now?.text).toBe('暂无匹配路径')
  expect([canOpenEntry({}, 'nobody'), canOpenEntry({}, 'entryTest')]).toEqual([false, true])
})
