import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, plain, playBackEnd, refused, type Sent } from '#test/backEnd'
import { storage } from '#test/storage'
import { serverTime } from '@/common'
import { largeValues } from '@/platform/largeValues'
import { shownToast } from '@/platform/feedback/toast'
import { rowsFrom, type PageAnswer } from './answer'
import { call } from './call'
import { connectGuide, connectSession } from './askers'
import { request } from './client'
import { GET_SYSTEM_PARAM, GET_SYSTEM_PARAMS } from './parameters'
import { session } from './session'
import { upload } from './upload'

beforeEach(() => {
  localStorage.clear()
  storage.set('apiUrl', { baseIP: 'https://erp.test', loginIP: 'https://login.test' })
  storage.set('aliToken', 'Bearer T')
  storage.set('userId', 1)
})
afterEach(() => void vi.useRealTimers())
const failure = (work: Promise<unknown>) =>
  work.then(
    () => 'no failure',
    (error) => error,
  )

test("a request goes to its service with the user's token, which no other host gets", async () => {
  const { requests } = playBackEnd({ 'Ou/Get': 1 })
  await call.get('basicPort', 'Ou/Get', {
    id: 3,
    names: ['a', 'b'],
    none: undefined,
    since: new Date(Date.UTC(2026, 11, 25)),
  })
  await failure(call.get('https://elsewhere.test', '/Ou/Get'))
  expect(requests[0].url.href).toBe(
    'https://erp.test/basicdata/api/services/app/Ou/Get?id=3&names=a&names=b&since=2026-12-25T00%3A00%3A00.000Z',
  )
  expect(requests[0].headers).toMatchObject({ Authorization: 'Bearer T', Router: 'customerBinding', isApp: 'true' })
  expect(requests[1].headers).not.toHaveProperty('Authorization')
})

test.each([
  [{ customerIds: [3, 5] }, { customerId: '3,5' }, { customerIds: [3, 5] }],
  [
    { appWdz: true, receiptConfirmMobile: true },
    { Router: 'receiptConfirmMobile' },
    { appWdz: true, receiptConfirmMobile: true },
  ],
  [{ goodsProductApprove: true, list: ['a', 'b'] }, { Router: 'goodsProductApprove' }, ['a', 'b']],
])('the fields %j of a request set its headers', async (body, headers, sent) => {
  const { requests } = playBackEnd({ 'Bill/Save': 1 })
  await call.post('sale', 'Bill/Save', body)
  expect(requests[0].headers).toMatchObject(headers)
  expect(requests[0].body).toEqual(sent)
})

test.each<[string, PageAnswer<number>, number[]]>([
  ['a page', { items: [1], totalCount: 1 }, [1]],
  ['a page without its rows', { totalCount: 0 }, []],
  ['a page whose rows are null', { items: null }, []],
  ['a page beside sums', { pagedResultDtoList: { items: [2] } }, [2]],
  ['a page that isn’t there, beside sums', { pagedResultDtoList: null }, []],
  ['a plain list', [3], [3]],
  ['nothing', null, []],
])('rowsFrom returns the rows in %s', (_answer, answer, rows) => expect(rowsFrom(answer)).toEqual(rows))

test("the answer to an upload is understood even when the service doesn't call it JSON", async () => {
  const stored = { result: [{ imagePath: 'upload/1.png' }] }
  const send = () => upload('image', 'ImageUpload/UploadImage', new Blob(['x']), { name: 'x.png' })
  const { replies } = playBackEnd({ 'ImageUpload/UploadImage': plain(JSON.stringify(stored)) })
  expect(await send()).toEqual(stored.result)
  replies['ImageUpload/UploadImage'] = plain(JSON.stringify({ error: '图片损坏' }))
  expect(await failure(send())).toMatchObject({ message: '图片损坏', outcome: 'refused' })
  replies['ImageUpload/UploadImage'] = plain('<html>')
  expect(await failure(send())).toMatchObject({ message: '上传失败，请重试' })
})

test('an answer of null means that the chain has set no parameters', async () => {
  playBackEnd({ 'BasParaConfig/GetParasByCodes': null })
  expect(await GET_SYSTEM_PARAM({ ouId: 3 })).toEqual({})
})

test("a parameter that is sent as a number is read as text, and 0 isn't taken for empty", async () => {
  playBackEnd({
    'BasParaConfig/GetParasByCodes': [
      { paraCode: 'KC0072', paraValue: 0 },
      { paraCode: 'Sale0025', paraValue: 1 },
      { paraCode: 'KC0023', paraValue: null },
    ],
  })
  expect(await GET_SYSTEM_PARAM({ ouId: 4 })).toEqual({ KC0072: '0', Sale0025: '1' })
  expect(await GET_SYSTEM_PARAMS({ ouId: 4 })).toEqual({ KC0072: '0', Sale0025: '1', KC0023: null })
})

test('a request with `debounce` is refused while the same request is still on its way', async () => {
  let answer: (saved: number) => void = () => {}
  const { requests } = playBackEnd({ 'Bill/Save': () => new Promise((resolve) => (answer = resolve)) })
  const address = 'https://erp.test/sale/api/services/app/Bill/Save'
  const first = request('POST', address, { debounce: true })
  expect(await failure(request('POST', address, { debounce: true }))).toMatchObject({
    message: '重复请求',
    outcome: 'refused',
  })
  expect(await failure(request('POST', address, { debounce: true }))).toMatchObject({ message: '重复请求' })
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  answer(1)
  await first
  const again = request('POST', address, { debounce: true })
  await vi.waitFor(() => expect(requests).toHaveLength(2))
  answer(1)
  await again
})

test.each([
  ['no connection', noConnection(), { outcome: 'unknown', status: 0 }],
  ['a broken server', plain('', 500), { outcome: 'unknown', status: 500 }],
  ['a gateway without a back end', plain('', 502), { outcome: 'unknown', status: 502 }],
  [
    'a gateway that says why it is closed',
    plain({ error: { message: '系统维护中' } }, 503),
    { message: '系统维护中', outcome: 'unknown', status: 503 },
  ],
  [
    'a gateway that names itself',
    plain({ error: 'Bad Gateway' }, 502),
    { message: '服务器内部错误！', outcome: 'unknown', status: 502 },
  ],
  ['a gateway that has no service yet', plain('', 404), { outcome: 'unheard', status: 404 }],
  ['a gateway with too much to do', plain({ error: 'Too Many Requests' }, 429), { outcome: 'unheard', status: 429 }],
  [
    'a service that says why',
    plain({ error: { message: '没有权限' } }, 403),
    { outcome: 'refused', message: '没有权限' },
  ],
  ['a refusal', refused('已审核'), { outcome: 'refused', message: '已审核' }],
  [
    'a refusal with a good status',
    plain({ success: false, error: { message: '库存不足' } }),
    { outcome: 'refused', message: '库存不足' },
  ],
  ['nonsense', plain('<html>'), { outcome: 'unknown' }],
])('%s is never mistaken for a success', async (_name, reply, error) => {
  playBackEnd({ 'Bill/Save': reply })
  expect(await failure(call.post('sale', 'Bill/Save', {}))).toMatchObject(error)
})

test('without a connection the last answer is used, but only for the same user', async () => {
  const { replies } = playBackEnd({ 'Ou/Get': [1, 2] })
  const ask = () => call.get('basicPort', 'Ou/Get', undefined, { lastKnown: true })
  await ask()
  replies['Ou/Get'] = noConnection()
  expect(await ask()).toEqual([1, 2])
  replies['Ou/Get'] = refused('停用')
  expect(await failure(ask())).toMatchObject({ message: '停用' })
  replies['Ou/Get'] = noConnection()
  storage.set('userId', 2)
  expect(await failure(ask())).toMatchObject({ outcome: 'unknown' })
})

test('parameters that the last release has stored are still used offline after an update', async () => {
  const { replies } = playBackEnd({ 'BasParaConfig/GetParasByCodes': [{ paraCode: 'KC0072', paraValue: '1' }] })
  const body = { isGroupMax: false, ouId: 3, shopId: 0, paraCodes: ['KC0072', 'KC0059'] }
  await call.post('basicPort', 'BasParaConfig/GetParasByCodes', body, { lastKnown: true })
  replies['BasParaConfig/GetParasByCodes'] = noConnection()
  expect(await GET_SYSTEM_PARAMS({ ouId: 3 })).toEqual({ KC0072: '1' })
  // Those of another organisation aren't.
  expect(await failure(GET_SYSTEM_PARAMS({ ouId: 33 }))).toMatchObject({ outcome: 'unknown' })
})

test('an answer that comes after a sign-out isn’t stored, so the next user doesn’t find it', async () => {
  playBackEnd({ 'Ou/Get': () => (session.end(), '李敏') })
  await call.get('basicPort', 'Ou/Get', undefined, { lastKnown: true })
  expect(largeValues.keys().filter((name) => largeValues.of().getItem(name)?.includes('李敏'))).toEqual([])
})

test('a request whose token was renewed on its way is sent again with the new one', async () => {
  const { requests } = playBackEnd({
    'Bill/Save': ({ headers }: Sent) => (
      storage.set('aliToken', 'Bearer T2'),
      headers.Authorization === 'Bearer T2' ? 5 : plain('', 401)
    ),
  })
  expect(await call.post('sale', 'Bill/Save', { id: 3 })).toBe(5)
  expect(requests.map(({ body }) => body)).toEqual([{ id: 3 }, { id: 3 }])
})

test('a request is not sent again in the name of somebody else, who has signed in meanwhile', async () => {
  const { requests } = playBackEnd({
    'Bill/Save': () => (storage.set('userId', 2), storage.set('aliToken', 'Bearer T2'), plain('', 401)),
  })
  expect(await failure(call.post('sale', 'Bill/Save', { id: 3 }))).toMatchObject({ outcome: 'refused', status: 401 })
  expect(requests).toHaveLength(1)
})

test.each([
  ['the token in use', 'Bearer T', 1],
  ['somebody who has signed out since', undefined, 0],
])('a 401 asks for a new sign-in only when its token is still in use (%s)', async (_token, inUse, asked) => {
  vi.useFakeTimers()
  const signInNeeded = vi.fn()
  connectSession({ signInNeeded, tokenReady: () => undefined })
  playBackEnd({ 'Bill/Save': () => (storage.set('aliToken', inUse), plain('', 401)) })
  expect(await failure(call.post('sale', 'Bill/Save', {}))).toMatchObject({ outcome: 'refused', status: 401 })
  vi.advanceTimersByTime(500)
  expect(signInNeeded).toHaveBeenCalledTimes(asked)
})

test('a 401 of a host that gets no token leaves the user’s token alone', async () => {
  const tokenReady = vi.fn()
  connectSession({ signInNeeded: () => {}, tokenReady })
  playBackEnd({ 'Bill/Get': plain('', 401) })
  await failure(call.get('https://elsewhere.test', '/Bill/Get'))
  expect(tokenReady).not.toHaveBeenCalledWith(true)
  await failure(call.get('basicPort', 'Bill/Get'))
  expect(tokenReady).toHaveBeenCalledWith(true)
})

test('`meanwhile` gets the stored answer at once, before the new one arrives', async () => {
  const { replies } = playBackEnd({ 'Ou/List': [1] })
  const seen: unknown[] = []
  const ask = () =>
    call.get('basicPort', 'Ou/List', undefined, { lastKnown: true, meanwhile: (known) => seen.push(known) })
  await ask()
  replies['Ou/List'] = () => (seen.push('asked'), [2])
  expect(await ask()).toEqual([2])
  expect(seen).toEqual([[1], 'asked'])
})

test('with a stored answer the time-out is shorter, and shorter still after a time-out', async () => {
  playBackEnd({ 'Ou/Get': [1] })
  const ask = () => call.get('basicPort', 'Ou/Get', undefined, { lastKnown: true })
  await ask()
  vi.stubGlobal(
    'fetch',
    (_address: string, { signal }: RequestInit) => new Promise((_, fail) => signal!.addEventListener('abort', fail)),
  )
  vi.useFakeTimers()
  const waits: number[] = []
  for (let time = 0; time < 2; time++) {
    const begin = Date.now()
    const answer = ask().then(() => waits.push(Date.now() - begin))
    await vi.advanceTimersByTimeAsync(15_000)
    await answer
  }
  vi.useRealTimers()
  expect(waits).toEqual([10_000, 2_000])
})

test('a request as a guide has only the guide’s token; the guide service gets both tokens', async () => {
  storage.set('Authorization', 'G')
  storage.set('guiderMess', { mallUrl: 'https://mall.test' })
  const { requests } = playBackEnd({
    'GuiderV2/HomePage': 1,
    'GuiderV2Login/GetModulesTree': [],
    'GuiderV2Login/AppEmployeeLogin': 1,
    'mobile/index.php': plain({}),
  })
  await call.post('wx', 'GuiderV2/HomePage')
  await call.get('wx', 'GuiderV2Login/GetModulesTree', undefined, { as: 'guide' })
  await call.post('wx', 'GuiderV2Login/AppEmployeeLogin', {}, { as: 'user' })
  storage.set('CrmWxToken', 'C')
  await call.get('wx', 'GuiderV2Login/GetModulesTree', undefined, { as: 'cashier' })
  await request('POST', 'https://mall.test/mobile/index.php', new URLSearchParams(), { as: 'guide' })
  await failure(request('POST', 'https://elsewhere.test/mobile/index.php', new URLSearchParams(), { as: 'guide' }))
  const tokens = requests.map(({ headers: { Authorization, miniauthorization, Router } }) => [
    Authorization,
    miniauthorization,
    Router,
  ])
  expect(tokens).toEqual([
    ['Bearer T', 'G', 'customerBinding'],
    ['G', undefined, undefined],
    ['Bearer T', undefined, 'customerBinding'],
    ['C', undefined, undefined],
    ['G', undefined, undefined],
    [undefined, undefined, undefined],
  ])
})

test('a guide’s expired token is renewed, and the ERP’s sign-in page doesn’t open', async () => {
  const signInNeeded = vi.fn()
  connectSession({ signInNeeded, tokenReady: () => undefined })
  storage.set('Authorization', 'old')
  let renewals = 0
  connectGuide(async () => {
    storage.set('Authorization', `new${++renewals}`)
    return true
  })
  const answer = ({ headers }: Sent) => (headers.miniauthorization === 'new1' ? 'figures' : plain('', 401))
  playBackEnd({ 'GuiderV2/HomePage': answer, 'GuiderV2/Other': plain('', 401) })
  expect(await Promise.all([call.post('wx', 'GuiderV2/HomePage'), call.post('wx', 'GuiderV2/HomePage')])).toEqual([
    'figures',
    'figures',
  ])
  expect(renewals).toBe(1)
  connectGuide(async () => false)
  vi.useFakeTimers()
  expect(await failure(call.post('wx', 'GuiderV2/Other'))).toMatchObject({ status: 401 })
  vi.advanceTimersByTime(1000)
  expect(signInNeeded).not.toHaveBeenCalled()
})

test('a device whose clock is a day behind knows the server’s time, and the user is informed once', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T10:00:00Z') })
  let clock = '2026-12-24T10:00:00Z'
  vi.stubGlobal('fetch', async () => Response.json({ result: 1 }, { headers: { date: new Date(clock).toUTCString() } }))
  const ask = async () => {
    shownToast.now = undefined
    await call.get('basicPort', 'Ou/Get')
    return [serverTime().toISOString(), !!shownToast.now]
  }
  expect(await ask()).toEqual(['2026-12-24T10:00:00.000Z', true])
  // After a restart, the time is right before the first request.
  vi.resetModules()
  await import('./serverClock')
  expect((await import('@/common')).serverTime().toISOString()).toBe('2026-12-24T10:00:00.000Z')
  expect((await import('@/store')).today.value).toBe(new Date('2026-12-24T10:00:00Z').toDateString())
  // Within the second that the server names, the clock continues.
  vi.setSystemTime(new Date('2026-12-23T10:00:00.700Z'))
  expect(await ask()).toEqual(['2026-12-24T10:00:00.700Z', false])
  // Somebody has set the clock.
  vi.setSystemTime(new Date('2026-12-24T10:00:05.300Z'))
  clock = '2026-12-24T10:00:05Z'
  expect(await ask()).toEqual(['2026-12-24T10:00:05.300Z', false])
})

test('a clock that was ahead and has been set right is believed again, also without a network', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-25T10:00:00Z') })
  vi.stubGlobal('fetch', async () =>
    Response.json({ result: 1 }, { headers: { date: 'Thu, 24 Dec 2026 10:00:00 GMT' } }),
  )
  await call.get('basicPort', 'Ou/Get')
  for (const [device, server] of [
    ['2026-12-26T08:00:00Z', '2026-12-25T08:00'],
    ['2026-12-24T12:00:00Z', '2026-12-24T12:00'],
    ['2026-12-27T09:00:00Z', '2026-12-27T09:00'],
  ]) {
    vi.setSystemTime(new Date(device))
    vi.resetModules()
    await import('./serverClock')
    expect((await import('@/common')).serverTime().toISOString()).toContain(server)
  }
})

test('a user whose device clock is years behind is told this, not that the network has failed', async () => {
  const meta = Object.assign(document.createElement('meta'), { name: 'built', content: '2026-12-24' })
  document.head.append(meta)
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2021-01-01T04:00:00Z') })
  playBackEnd({ 'Ou/Get': noConnection() })
  expect(await failure(call.get('basicPort', 'Ou/Get'))).toMatchObject({
    message: expect.stringContaining('2021-01-01'),
  })
  meta.remove()
  expect(await failure(call.get('basicPort', 'Ou/Get'))).toMatchObject({ message: '网络连接异常！' })
})
