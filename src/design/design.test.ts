import { afterEach, expect, test } from 'vitest'
import { noConnection, openPage, refused, type Replies, type Sent } from '#test/openPage'
import '@/pages/Buyer/auditDetail/AuditPage.vue'
import '@/pages/Buyer/scoredDetail/SkcPage.vue'
import '@/pages/Buyer/taskSquare/TaskSquarePage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const none = { items: [] }
const lookups: Replies = { 'PropertyValueManagement/GetSysProValueByCode': none, 'User/GetUsersForEmployeeType': none, 'SpecValueManagement/GetSpecId': { items: [{ id: 1, specValueName: '红' }] } }
const task = { id: 5, ouId: 3, projectId: 71, devYear: 2026, seasonId: 13, seasonCode: '3', seasonName: '秋季', bandId: 22, bandName: '秋二波', brandName: '青禾', structName: '夹克', skcQty: 12, propertyValueId1: 9, propertyValueName1: '羊毛', buyerName: '' }
const style = {
  id: 8, taskId: 5, seq: 0, buyerId: 101, buyerName: '张文', designNo: 'SJ8', skcName: '', colorId: 77, colorName: '孔雀蓝', remark: '', pictureUrl: [{ id: 1, skcId: 8, pictureUrl: 'a.jpg' }], isPublished: true, ptagList: [{ ptagId: 11, ptagName: '通勤' }],
}

test.each([
  ['answers', null, true], ['is lost, though the task is his now', noConnection(), true], ['is lost with the request', noConnection(), false],
])('a buyer takes a task on once: the service %s', async (_case, reply, isHis) => {
  const tasks = ({ body }: Sent) => ({ data: (body as { buyerEnabled: boolean }).buyerEnabled ? (isHis ? [{ ...task, buyerId: 101 }] : []) : [task], count: 1 })
  page = await openPage('pages/Buyer/taskSquare/taskSquare', { replies: { ...lookups, 'ProductTask/GetTaskList': tasks, 'ProductTask/Create': reply } })
  await page.tap('接任务')
  expect(page.text()).toContain('请选择任务')
  await page.tap('夹克', '接任务')
  const { devYear: _year, brandName: _brand, structName: _name, buyerName: _buyer, ...own } = task
  expect(page.requests.filter(({ name }) => name === 'ProductTask/Create').map(({ body }) => body)).toEqual([[{ ...own, seq: 1, uploadEndTime: '', evaluationEndTime: '', evaluativeRuleId: '', productTaskBuyerList: [{ buyerId: 101, buyerName: '张文' }] }]])
  expect(page.text().includes('已接 1 个任务')).toBe(isHis)
})

test('a style keeps its colour when that is not among those offered, and what was typed when the service refuses', async () => {
  page = await openPage('pages/Buyer/scoredDetail/scoredDetail?picid=8', {
    replies: { ...lookups, 'TagManagement/GetAllPtag': [{ ptags: [{ id: 11, ptagName: '通勤' }] }], 'ProductTask/GetSkcById': style, 'ProductTask/UpdateSkc': refused('设计号 SJ9 已存在') },
  })
  await page.settle()
  await page.type('设计号', 'SJ9')
  await page.tap('发布')
  const { ptagList: _tags, ...kept } = style
  expect(page.sent('ProductTask/UpdateSkc')).toEqual([{ ...kept, designNo: 'SJ9', tagIdList: [11], tagNameList: ['通勤'], isPublished: true }])
  expect([page.text().includes('设计号 SJ9 已存在'), (page.find('设计号') as HTMLInputElement).value]).toEqual([true, 'SJ9'])
})

test.each([
  ['publishAudit', 'GetSkcById', {}, true], ['lastAudit', 'GetLastAuditById', { lastAudit: { isPass: false } }, false], ['employeeScheduleDetail', 'GetLastAuditById', {}, undefined],
])('%s offers what its style still needs', async (url, load, said, mayDecide) => {
  page = await openPage(`pages/Buyer/auditDetail/auditDetail?id=8&url=${url}`, { replies: { [`ProductTask/${load}`]: { ...style, ...said } } })
  await page.settle()
  const deeds = ['不通过', '反审核'].map((deed) => page.text().includes(deed))
  expect(deeds).toEqual([mayDecide === true, mayDecide === false])
})
