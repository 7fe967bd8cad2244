import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { ReportedError, ServerError } from './errors'
import { tellUncaught } from './showError'

const toast = vi.hoisted(() => vi.fn())
vi.mock(import('@/platform'), async (original) => ({ ...(await original()), toast }))

test("uncaught refusals and unreported network errors are shown to the user, app errors aren't", async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  let error: Error = new ServerError('没有权限')
  const app = createApp(() => h('button', { onClick: () => Promise.reject(error) }))
  app.config.errorHandler = tellUncaught
  const root = document.createElement('div')
  app.mount(root)
  root.querySelector('button')!.click()
  await vi.waitFor(() => expect(toast).toHaveBeenCalledExactlyOnceWith('没有权限'))
  const silence = new ReportedError('网络连接异常！', 'unknown', 0, false)
  for (const other of [
    silence,
    silence,
    new ReportedError('请求超时', 'unknown', 1),
    new TypeError('x is undefined'),
  ]) {
    error = other
    root.querySelector('button')!.click()
  }
  await vi.waitFor(() => expect(console.error).toHaveBeenCalledTimes(5))
  expect(toast.mock.calls).toEqual([['没有权限'], ['网络连接异常！']])
  app.unmount()
})
