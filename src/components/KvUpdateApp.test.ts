import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { noConnection, openPage, plain } from '#test/openPage'
import { storage } from '#test/storage'

const install = vi.fn(async (_file: Blob) => {})
const latest = { version: '1.10.0', url: 'https://chain.test/app.apk', description: '修复问题' }

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(() => {
  install.mockClear()
  settings.chainGateway = 'https://chain.test'
  window.nativeShell = { platform: 'android', appVersion: '1.9.9', plugins: { AppInstaller: { install } } }
})
afterEach(() => {
  window.nativeShell = undefined
  page.close()
})

/** Opens the app for a remembered user. */
async function start(release: unknown) {
  const now = new Date().toLocaleDateString('zh-CN', { year: 'numeric', month: '2-digit', day: '2-digit' })
  page = await openPage('pages/login/login', {
    user: null,
    storage: {
      ssh: true,
      userTokenInfo: { username: 'li@demo.com' },
      Token_FRESH_FLAG: 'R0',
      sshInfo: { username: 'li@demo.com', valid: now },
    },
    replies: {
      'func/getLatestVersion': release,
      '/app.apk': plain('a'),
      'connect/token': plain({ error: 'x', error_description: '已登录' }),
    },
  })
  await vi.waitFor(() => expect(page.text()).not.toContain('正在自动登录'))
}

test.each([
  ['is new enough', plain({ ...latest, version: '1.9.9' })],
  ['gets no answer about versions', noConnection()],
  ['is offered a package in the clear', plain({ ...latest, url: 'http://chain.test/app.apk' })],
  ['is offered a package from elsewhere', plain({ ...latest, url: 'https://elsewhere.test/app.apk' })],
])('a user can sign in without an update when the app %s', async (_case, release) => {
  await start(release)
  expect(page.sent('connect/token')).toHaveLength(1)
  expect(page.text()).not.toContain('立即升级')
})

test('an outdated app must be updated before anybody signs in, and asks until that is done', async () => {
  await start(plain({ ...latest, size: 5 }))
  expect(page.sent('connect/token')).toEqual([])
  expect(page.text()).toContain('系统已更新最新版1.10.0\n当前版本 1.9.9\n\n修复问题')

  await page.tap('立即升级')
  await vi.waitFor(() => expect(page.text()).toContain('下载失败'))
  expect(install).not.toHaveBeenCalled()
  page.replies['/app.apk'] = plain('abc')
  await page.tap('立即升级')
  await vi.waitFor(() => expect(install.mock.calls.map(([file]) => file.size)).toEqual([5]))

  // The user is still remembered when the new version starts.
  expect(storage.get('Token_FRESH_FLAG')).toBe('R0')
  await vi.waitFor(() => page.find('立即升级'))
})
