import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { ServerError } from './errors'
import { tellUncaught } from './showError'

const toast = vi.hoisted(() => vi.fn())
vi.mock(import('@/platform'), async (original) => ({ ...(await original()), toast }))

test('an uncaught refusal by a service is shown to the user; an error of the app itself isn’t', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  let error: Error = new ServerError('没有权限')
  const app = createApp(() => h('button', { onClick: () => Promise.reject(error) }))
  app.config.errorHandler = tellUncaught
  const root = document.createElement('div')
  app.mount(root)
  root.querySelector('button')!.click()
  await vi.waitFor(() => expect(toast).toHaveBeenCalledExactlyOnceWith('没有权限'))
  error = new TypeError('x is undefined')
  root.querySelector('button')!.click()
  await vi.waitFor(() => expect(console.error).toHaveBeenCalledTimes(2))
  expect(toast).toHaveBeenCalledOnce()
  app.unmount()
})
