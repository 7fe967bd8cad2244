import { afterEach, expect, test } from 'vitest'
import { noConnection, openPage, refused, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import './SkcPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const none = { items: [] }
const lookups: Replies = {
  'PropertyValueManagement/GetSysProValueByCode': none,
  'User/GetUsersForEmployeeType': none,
  'SpecValueManagement/GetSpecId': { items: [{ id: 1, specValueName: '红' }] },
  'ProductTask/GetLastAuditById': {},
}
const style = {
  id: 8,
  taskId: 5,
  seq: 0,
  buyerId: 101,
  buyerName: '张文',
  designNo: 'SJ8',
  skcName: '',
  colorId: 77,
  colorName: '孔雀蓝',
  remark: '',
  pictureUrl: [{ id: 1, skcId: 8, pictureUrl: 'a.jpg' }],
  isPublished: true,
  ptagList: [{ ptagId: 11, ptagName: '通勤' }],
}

test('a style keeps a colour that is not offered, and typed input when the save is refused', async () => {
  page = await openPage('pages/Buyer/scoredDetail/scoredDetail?picid=8', {
    replies: {
      ...lookups,
      'TagManagement/GetAllPtag': [{ ptags: [{ id: 11, ptagName: '通勤' }] }],
      'ProductTask/GetSkcById': style,
      'ProductTask/UpdateSkc': refused('设计号 SJ9 已存在'),
    },
  })
  await page.settle()
  await page.tap('颜色', '红', '颜色', '孔雀蓝')
  await page.type('设计号', 'SJ9')
  await page.tap('发布')
  const { ptagList: _tags, ...kept } = style
  expect(page.sent('ProductTask/UpdateSkc')).toEqual([
    { ...kept, designNo: 'SJ9', tagIdList: [11], tagNameList: ['通勤'], isPublished: true },
  ])
  expect([page.text().includes('设计号 SJ9 已存在'), (page.find('设计号') as HTMLInputElement).value]).toEqual([
    true,
    'SJ9',
  ])
})

test('a style can be edited even if colours and tags fail to load', async () => {
  page = await openPage('pages/Buyer/scoredDetail/scoredDetail?picid=8', {
    replies: {
      ...Object.fromEntries(Object.keys(lookups).map((name) => [name, refused('没有权限')])),
      'TagManagement/GetAllPtag': refused('没有权限'),
      'ProductTask/GetSkcById': style,
      'ProductTask/UpdateSkc': null,
    },
  })
  await page.settle()
  expect(page.text()).toContain('没有权限')
  await page.type('设计号', 'SJ9')
  await page.tap('发布')
  expect(page.sent('ProductTask/UpdateSkc')).toMatchObject([{ designNo: 'SJ9', colorName: '孔雀蓝', tagIdList: [11] }])
})

test('a style counts as published only once its service confirms it, not after a lost answer', async () => {
  const draft = { ...style, isPublished: false }
  page = await openPage('pages/Buyer/scoredDetail/scoredDetail?picid=8', {
    replies: {
      ...lookups,
      'TagManagement/GetAllPtag': [],
      'ProductTask/GetSkcById': draft,
      'ProductTask/UpdateSkc': noConnection(),
    },
  })
  await page.stack.open('/pages/Buyer/scoredDetail/scoredDetail?picid=8')
  await page.settle()
  await page.type('SKC名称', '工装')
  await page.tap('发布')
  expect([page.text().includes('没有收到保存结果'), page.stack.pages.length]).toEqual([true, 2])
  page.replies['ProductTask/UpdateSkc'] = null
  await page.tap('发布')
  expect([page.sent('ProductTask/UpdateSkc').at(-1), page.stack.pages.length]).toMatchObject([
    { skcName: '工装', isPublished: true },
    1,
  ])
})

test.each([
  ['a picture', '&url=new.jpg', ['new.jpg']],
  ['no picture', '', []],
])(
  'a new style with %s is saved, and its page closes, once the service confirms it',
  async (_case, picture, pictures) => {
    const address = `pages/Buyer/scoredDetail/scoredDetail?taskId=5&buyerId=101${picture}`
    page = await openPage('pages/Buyer/qrUserInfo/qrUserInfo', {
      replies: {
        ...lookups,
        'TagManagement/GetAllPtag': [{ ptags: null }, { ptags: [{ id: 11, ptagName: '通勤' }] }],
        'ProductTask/GetProjectInfoById': {},
        'ProductTask/GetSKCList': { data: [], count: 0 },
        'ProductTask/CreateSkc': null,
      },
    })
    await page.stack.open(address)
    await page.settle()
    await page.type('设计号', 'SJ9')
    await page.tap('商品标签*', '通勤', '确定', '发布')
    await page.settle()
    expect(page.text()).toContain('保存成功')
    expect(page.stack.pages).toHaveLength(1)
    expect(page.sent('ProductTask/CreateSkc')).toMatchObject([
      { designNo: 'SJ9', pictureUrl: pictures.map((pictureUrl) => ({ pictureUrl })) },
    ])
  },
)

test('a new style whose save got no answer is not created twice, and gets what was typed since', async () => {
  page = await openPage('pages/Buyer/scoredDetail/scoredDetail?taskId=5&buyerId=101&url=new.jpg', {
    replies: {
      ...lookups,
      'TagManagement/GetAllPtag': [{ ptags: [{ id: 11, ptagName: '通勤' }] }],
      'ProductTask/GetProjectInfoById': {},
      'ProductTask/CreateSkc': noConnection(),
      'ProductTask/GetSKCList': { data: [], count: 0 },
      'ProductTask/GetSkcById': { ...style, id: 9, designNo: 'SJ9', pictureUrl: [{ id: 3, pictureUrl: 'new.jpg' }] },
      'ProductTask/UpdateSkc': null,
    },
  })
  await page.settle()
  await page.type('设计号', 'SJ9')
  await page.tap('商品标签*', '通勤', '确定', '发布')
  await page.settle()
  page.replies['ProductTask/GetSKCList'] = {
    data: [{ id: 5, pictureUrl: [{ id: 9, pictureUrl: 'new.jpg' }] }],
    count: 1,
  }
  await page.type('设计号', 'SJ10')
  await page.tap('发布')
  await page.settle()
  expect([page.sent('ProductTask/CreateSkc').length, page.sent('ProductTask/UpdateSkc')]).toMatchObject([
    1,
    [{ id: 9, designNo: 'SJ10', isPublished: true }],
  ])
})

test('pictures added on another device stay when a style is saved', async () => {
  page = await openPage('pages/Buyer/scoredDetail/scoredDetail?picid=8', {
    replies: {
      ...lookups,
      'TagManagement/GetAllPtag': [],
      'ProductTask/GetSkcById': style,
      'ProductTask/UpdateSkc': null,
    },
  })
  await page.settle()
  await page.type('备注', '加长')
  page.replies['ProductTask/GetSkcById'] = {
    ...style,
    pictureUrl: [...style.pictureUrl, { id: 2, skcId: 8, pictureUrl: 'b.jpg' }],
  }
  await page.tap('发布')
  expect(page.sent('ProductTask/UpdateSkc')).toMatchObject([
    { remark: '加长', pictureUrl: [{ pictureUrl: 'a.jpg' }, { pictureUrl: 'b.jpg' }] },
  ])
})

test("a style's unsaved input survives a reload, and a colleague's remark stays", async () => {
  const replies = {
    ...lookups,
    'TagManagement/GetAllPtag': [],
    'ProductTask/GetSkcById': style,
    'ProductTask/UpdateSkc': null,
  }
  page = await openPage('pages/Buyer/scoredDetail/scoredDetail?picid=8', { replies })
  await page.settle()
  await page.type('设计号', 'SJ9')
  window.dispatchEvent(new Event('beforeunload'))
  const names = ['typed:pages/Buyer/scoredDetail/scoredDetail?picid=8', 'windowName']
  const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()

  page = await openPage('pages/Buyer/scoredDetail/scoredDetail?picid=8', {
    storage: left,
    replies: { ...replies, 'ProductTask/GetSkcById': { ...style, remark: '加长' } },
  })
  await page.settle()
  await page.tap('发布')
  expect(page.sent('ProductTask/UpdateSkc')).toMatchObject([{ designNo: 'SJ9', remark: '加长' }])
})

test('an audited style can only be read', async () => {
  page = await openPage('pages/Buyer/scoredDetail/scoredDetail?picid=8&isPassed=False', {
    replies: { ...lookups, 'TagManagement/GetAllPtag': [], 'ProductTask/GetSkcById': style },
  })
  await page.settle()
  expect([page.text().includes('已审核的款式不能修改'), page.text().includes('发布')]).toEqual([true, false])
})
