import { beforeEach, expect, test } from 'vitest'
import { settings } from '@/api'
import { noConnection, plain, playBackEnd } from '#test/backEnd'
import { storage } from '#test/storage'
import {
  asChainPhotos,
  chain,
  chainEmployees,
  chainPageAddress,
  chainBasicData,
  chainDocuments,
  chainPictureUrl,
  withId,
} from '.'

beforeEach(() => {
  localStorage.clear()
  settings.chainGateway = 'https://chain.test'
  Object.assign(settings, { chainPictures: 'https://pictures.chain.test', chainTrialPictures: '' })
  storage.set('apiUrl', { baseIP: 'https://erp.test', pictrueIP: 'https://pictures.test' })
  storage.set('aliToken', 'Bearer T')
})
const yes = (data: unknown = null) => plain({ code: 200, message: '', data })
const failure = (work: Promise<unknown>) =>
  work.then(
    () => 'no failure',
    (error) => error,
  )

const plans = chainDocuments('ShopDecoratePlanForm')
const goods = chainDocuments('goodsProductApprove')
const extension = '/prod/extend/basicdata/api/services/app'
test.each([
  [
    'a change',
    () => plans.put(withId('/a/modify', 7), { remark: 'x' }),
    `${extension}/a/modify/7`,
    { remark: 'x', ShopDecoratePlanFormAddHeader: true },
    'ShopDecoratePlanForm',
    'Bearer T',
  ],
  [
    'a question',
    () => plans.get('/a/get'),
    `${extension}/a/get?ShopDecoratePlanFormAddHeader=true`,
    undefined,
    'ShopDecoratePlanForm',
    'Bearer T',
  ],
  [
    'a deletion',
    () => plans.delete('/a/delete', { billCode: 7 }),
    `${extension}/a/delete`,
    { billCode: 7 },
    'ShopDecoratePlanForm',
    'Bearer T',
  ],
  [
    'goods',
    () => goods.post('/a/add', [{ productId: 3 }]),
    `${extension}/a/add`,
    [{ productId: 3 }],
    'goodsProductApprove',
    'Bearer T',
  ],
  [
    'changed goods',
    () => goods.put('/a/update/7', { productId: 3 }),
    `${extension}/a/update/7`,
    { productId: 3 },
    'goodsProductApprove',
    'T',
  ],
  [
    'deleted goods',
    () => goods.delete('/a/delete', { billCode: 7 }),
    `${extension}/a/delete`,
    { billCode: 7 },
    'goodsProductApprove',
    'T',
  ],
])('%s is sent as the gateway expects it', async (_name, work, address, body, Router, Authorization) => {
  const { requests } = playBackEnd(
    Object.fromEntries(['modify/7', 'a/get', 'a/delete', 'a/add', 'update/7'].map((name) => [name, yes()])),
  )
  await work()
  expect(requests[0].url.href).toBe(`https://chain.test${address}`)
  expect(requests[0]).toMatchObject({ body, headers: { Router, Authorization } })
})

test.each([
  ['a page of some proxy', plain('<html>'), 'unknown'],
  ['an empty answer', plain(''), 'unknown'],
  ['no connection', noConnection(), 'unknown'],
  ['a refusal', plain({ code: 500, message: '已审核' }), 'refused'],
  ['a refusal beside a good code', plain({ code: 200, data: { isError: true, message: '已审核' } }), 'refused'],
])('%s doesn’t count as a success', async (_name, reply, outcome) => {
  playBackEnd({ 'aud/send': reply })
  expect(await failure(plans.post('/aud/send', { billCode: 7 }))).toMatchObject({
    outcome,
    ...(outcome === 'refused' && { message: '已审核' }),
  })
})

test('only a number is accepted as the id in an address', () => {
  expect(() => withId('/a/get', '7/../../user')).toThrow('单据不存在')
})

test('a tenant on trial uses its own installation, with its own picture host', async () => {
  expect(chainPictureUrl('a/1.jpg')).toBe('https://pictures.chain.test/a/1.jpg')
  storage.set('apiUrl', { baseIP: 'https://erp-uat.test', pictrueIP: 'https://pictures.test' })
  expect(chainPictureUrl('a/1.jpg')).toBe('https://pictures.test/a/1.jpg')
  const { requests } = playBackEnd({ 'AdAreaManagement/getTree': plain([{ id: 1 }]), 'find/users': yes([]) })
  expect(await chainBasicData('AdAreaManagement/getTree')).toEqual([{ id: 1 }])
  await chain('accounts').get('/find/users', {})
  expect(requests.map(({ url }) => url.pathname.slice(0, 12))).toEqual(['/uat/basicda', '/uat/extend/'])
})

test('a photo counts as stored only when the gateway has returned its path', async () => {
  const { replies, requests } = playBackEnd({
    'ImageUpload/UploadImageAndCompress': plain({
      error: null,
      result: [{ sourceFileName: 'a.jpg', imagePath: 'p/1.jpg' }],
    }),
  })
  const file = new File(['x'], 'a.jpg')
  const send = () => asChainPhotos.send(file, undefined as never)
  expect(await send()).toEqual({ fileName: 'a.jpg', fileUrl: 'p/1.jpg' })
  expect(requests[0].headers).toMatchObject({ Router: 'ShopDecorateApplyForm', Authorization: 'Bearer T' })
  replies['ImageUpload/UploadImageAndCompress'] = plain({ error: '图片损坏' })
  expect(await failure(send())).toMatchObject({ message: '图片损坏' })
})

test.each([
  ['https://erp-uat.test', '/uat/extend/owner', '/prod/extend/basicdata', '/uat/extend/basicdata'],
  ['https://erp.test', '/prod/extend/owner', '/prod/extend/basicdata', '/uat/extend/basicdata'],
  ['https://erp-prod-uat.test', '/uat/extend/owner', '/prod/extend/basicdata', '/prod/extend/basicdata'],
])("each service of the tenant %s uses its own installation on the chain's host", async (baseIP, ...paths) => {
  storage.set('apiUrl', { baseIP })
  settings.chainExtension = 'https://extension.test'
  const { requests } = playBackEnd({ 'a/b': yes(), 'EmployeeManagement/GetAll': {} })
  for (const service of ['owner', 'settings', 'home'] as const) await chain(service).get('/a/b', {})
  expect(requests.map(({ url }) => url.href.replace('/api/services/app/a/b', ''))).toEqual(
    paths.map((path) => `https://extension.test${path}`),
  )
  expect(chainPageAddress('retailData', { role: 1 })).toBe(
    `/pages/h5Entry/h5Entry?src=${encodeURIComponent('https://extension.test/prod/h5Extend/#/retailData')}&role=1`,
  )
  await chainEmployees({})
  expect(requests.at(-1)!.url.href).toContain('https://chain.test/prod/basicdata/api/services/app/EmployeeManagement')
  settings.chainExtension = ''
})

test('`mayLackCode` accepts an answer without a success code, but no refusal and no error', async () => {
  const { replies } = playBackEnd({ 'a/b': plain({ data: [1] }) })
  const ask = (options?: object) => chain('warehouse').post('/a/b', {}, options)
  expect(await failure(ask())).toMatchObject({ outcome: 'unknown' })
  expect(await ask({ mayLackCode: true })).toMatchObject({ data: [1] })
  for (const [reply, outcome] of [
    [{ code: 500, data: [1] }, 'refused'],
    [{ status: 500, error: 'Internal Server Error' }, 'unknown'],
    ['<html>', 'unknown'],
  ] as const) {
    replies['a/b'] = plain(reply)
    expect(await failure(ask({ mayLackCode: true }))).toMatchObject({ outcome })
  }
})

test('the success code may be a text, except where the number is required', async () => {
  playBackEnd({ 'a/b': plain({ code: '200', data: 1 }) })
  expect((await chain('owner').get('/a/b', {})).data).toBe(1)
  expect(await failure(chain('owner').get('/a/b', {}, { isExact: true }))).toMatchObject({
    message: '系统错误,请稍后重试',
  })
})
