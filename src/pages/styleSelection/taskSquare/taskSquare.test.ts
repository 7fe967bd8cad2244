import { afterEach, expect, test } from 'vitest'
import { noConnection, openPage, type Replies, type Sent } from '#test/openPage'
import './TaskSquarePage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const none = { items: [] }
const lookups: Replies = {
  'PropertyValueManagement/GetSysProValueByCode': none,
  'User/GetUsersForEmployeeType': none,
  'SpecValueManagement/GetSpecId': { items: [{ id: 1, specValueName: '红' }] },
}
const task = {
  id: 5,
  ouId: 3,
  projectId: 71,
  devYear: 2026,
  seasonId: 13,
  seasonCode: '3',
  seasonName: '秋季',
  bandId: 22,
  bandName: '秋二波',
  brandName: '青禾',
  structName: '夹克',
  skcQty: 12,
  propertyValueId1: 9,
  propertyValueName1: '羊毛',
  buyerName: '',
}

test.each([
  ['arrives', null, true],
  ['is lost, though the task is the buyer’s now', noConnection(), true],
  ['is lost with the request', noConnection(), false],
])('a buyer takes on a task only once when the answer %s', async (_case, reply, isOwn) => {
  const tasks = ({ body }: Sent) => ({
    data: (body as { buyerEnabled: boolean }).buyerEnabled
      ? isOwn
        ? [{ ...task, buyerId: 101 }]
        : []
      : [{ ...task, id: 4, structName: '长裤' }, task],
    count: 1,
  })
  page = await openPage('pages/Buyer/taskSquare/taskSquare', {
    replies: { ...lookups, 'ProductTask/GetTaskList': tasks, 'ProductTask/Create': reply },
  })
  await page.tap('接任务')
  expect(page.text()).toContain('请选择任务')
  await page.tap('夹克', '接任务')
  const { devYear: _year, brandName: _brand, structName: _name, buyerName: _buyer, ...own } = task
  expect(page.requests.filter(({ name }) => name === 'ProductTask/Create').map(({ body }) => body)).toEqual([
    [
      {
        ...own,
        // The second one in the list.
        seq: 2,
        uploadEndTime: '',
        evaluationEndTime: '',
        evaluativeRuleId: '',
        productTaskBuyerList: [{ buyerId: 101, buyerName: '张文' }],
      },
    ],
  ])
  expect(page.text().includes('已接 1 个任务')).toBe(isOwn)
})

test('a task that was given back is seen among those without a buyer', async () => {
  let buyerId: number | undefined = 101
  const tasks = ({ body }: Sent) => {
    const isThere = (body as { buyerEnabled: boolean }).buyerEnabled === !!buyerId
    return { data: isThere ? [{ ...task, buyerId }] : [], count: Number(isThere) }
  }
  page = await openPage('pages/Buyer/taskSquare/taskSquare', {
    replies: {
      ...lookups,
      'ProductTask/GetTaskList': tasks,
      'ProductTask/UpdateSKCStatus': () => void (buyerId = undefined),
    },
  })
  await page.tap('已安排', '夹克', '退回')
  expect([page.text().includes('夹克'), page.text().includes('接任务')]).toEqual([true, true])
})

test('filters that name a buyer list the tasks of that buyer, not the user’s own', async () => {
  page = await openPage('pages/Buyer/taskSquare/taskSquare', {
    replies: {
      ...lookups,
      'User/GetUsersForEmployeeType': { items: [{ id: 102, displayName: '李娜' }] },
      'ProductTask/GetTaskList': { data: [], count: 0 },
    },
  })
  const lastQuery = () => page.sent('ProductTask/GetTaskList').at(-1)
  await page.tap('筛选', '李娜', '确定', '已安排')
  expect(lastQuery()).toMatchObject({ buyerEnabled: true, buyerId: [102] })
  await page.tap('我的任务')
  expect(lastQuery()).toMatchObject({ buyerId: [101] })
  // The buyer is still chosen in the filters.
  await page.tap('筛选', '确定')
  expect(lastQuery()).toMatchObject({ buyerId: [102] })
})
