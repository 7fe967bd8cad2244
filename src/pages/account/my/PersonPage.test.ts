import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { session } from '@/api'
import { storage as device } from '@/platform'
import { openSale } from '@/pos/sale'
import { setButtonPermission, state } from '@/store'
import { noConnection, openPage, plain, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import { newDisk } from '#test/valuesDisk'

vi.mock('@/platform/pictures', () => ({ shrinkPicture: async () => new Blob(['small'], { type: 'image/jpeg' }) }))

const disk = newDisk()
beforeAll(() => device.ready())

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const open = (options: Parameters<typeof openPage>[1] = {}) =>
  openPage('pages/Buyer/person/person', {
    user: storeUser,
    ...options,
    replies: { 'OuManagement/GetWithCurrentUser': storeUser, ...options.replies },
  })

test('signing out removes what belongs to the user, and keeps what belongs to the device', async () => {
  const shop = { id: 11, name: '人民路店', code: 'S11' }
  const own = {
    CurrentShop: shop,
    CurrentShopID: 11,
    CurrentShopName: '人民路店',
    CurrentShopOuMember: 3,
    MemberCenterOuID: 3,
    CurrentShopOuMemberName: 'A',
    posLogin: { counterId: 1 },
    Token_FRESH_FLAG: 'R',
    TOKEN_FRESHTIME: 1,
    ContactDetail: { id: 1, contactCode: 'K', contactName: 'K' },
    ssh: true,
  }
  const kept = { groupCodeInfo: 'demo.com', isPolicy: true, userCode: 'li', languageSelectKey: 'en', posdeviceId: 'P1' }
  const replies = {
    '.well-known/openid-configuration': plain({ revocation_endpoint: 'https://login.test/connect/end' }),
    'connect/end': plain(''),
  }
  page = await open({ storage: { ...own, ...kept }, replies })
  expect(page.text()).toContain('蓝牙 P1')
  setButtonPermission({ url: 'shop', data: { Audit: true } })

  await page.tap('退出登录', '取消')
  expect(storage.get('token')).toBe('T')
  await page.tap('退出登录')
  page.find('取消').parentElement!.querySelector<HTMLElement>('.main')!.click()
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/login/login'))

  const left = [...Object.keys(own), 'ouId', 'token', 'aliToken'].filter(
    (key) => storage.get(key as 'ouId') !== undefined,
  )
  expect(left).toEqual(['ssh'])
  expect([storage.get('ssh'), storage.get('USER_LOGOUT')]).toEqual([false, true])
  for (const [key, value] of Object.entries(kept)) expect(storage.get(key as 'userCode')).toEqual(value)
  await vi.waitFor(() =>
    expect(page.sent('connect/end')).toMatchObject([
      { token: 'R', token_type_hint: 'refresh_token' },
      { token: 'T', token_type_hint: 'access_token' },
    ]),
  )
  // The next user on this device has other rights.
  expect(state.buttonPermissionMap).toEqual({})
})

test('signing out keeps a sale for which another window has taken money meanwhile', async () => {
  page = await open()
  const sale = { posLogin: {}, sale: {}, payments: [] }
  openSale.set(sale, 'signOut')
  await openSale.written()
  disk.rows.set('openSale', JSON.stringify({ ...sale, payments: [{ amount: 20 }] }))
  await page.tap('退出登录')
  page.find('取消').parentElement!.querySelector<HTMLElement>('.main')!.click()
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/login/login'))
  expect(openSale.get()?.payments).toEqual([{ amount: 20 }])
})

test('the user’s record stays on the page when it can’t be loaded again', async () => {
  page = await open({ replies: { 'OuManagement/GetWithCurrentUser': noConnection() } })
  expect(page.text()).toContain('李敏')
})

async function choose(replies: Replies) {
  page = await open({ replies })
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  Object.defineProperty(input, 'files', { value: [new File(['photo'], 'photo.png', { type: 'image/png' })] })
  input.dispatchEvent(new Event('change'))
  await page.settle()
}

test('a chosen photo is uploaded in a small size and becomes the avatar', async () => {
  await choose({
    'ImageUpload/UploadImage': [{ imagePath: 'upload/1.jpeg' }],
    'User/UpdateGravatar': () =>
      void (page.replies['OuManagement/GetWithCurrentUser'] = {
        ...storeUser,
        gravatar: 'https://pictures.test/upload/1.jpeg',
      }),
  })
  const sent = page.requests.find(({ name }) => name === 'ImageUpload/UploadImage')!
  expect([sent.url.pathname, sent.headers.Authorization]).toEqual([
    '/image/api/services/app/ImageUpload/UploadImage',
    'Bearer T',
  ])
  expect(await ((sent.body as FormData).get('file') as File).text()).toBe('small')
  expect(page.sent('User/UpdateGravatar')).toEqual([{ gravatar: 'https://pictures.test/upload/1.jpeg' }])
  expect(session.user.value?.gravatar).toBe('https://pictures.test/upload/1.jpeg')
})

test('a stored avatar is reported as updated even if the user’s record can’t be loaded again', async () => {
  await choose({
    'ImageUpload/UploadImage': [{ imagePath: 'upload/1.jpeg' }],
    'User/UpdateGravatar': () => void (page.replies['OuManagement/GetWithCurrentUser'] = noConnection()),
  })
  expect(page.text()).toContain('头像已更新')
})

test.each([
  ['a refusal', refused('图片过大'), '图片过大'],
  ['a fault beside a good status', plain({ result: null, error: { message: '格式不支持' } }), '格式不支持'],
  ['no connection', noConnection(), '网络连接异常！'],
])('%s leaves the old avatar and says why', async (_case, reply, message) => {
  await choose({ 'ImageUpload/UploadImage': reply })
  expect(page.text()).toContain(message)
  expect(page.text()).not.toContain('头像上传中')
  expect(page.sent('User/UpdateGravatar')).toEqual([])
})
