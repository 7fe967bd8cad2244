import { expect, test, vi } from 'vitest'
import { events } from './events'
import { largeValues } from './largeValues'

test('a full device is reported, and a database that the browser closed is opened again', async () => {
  const write = {
    objectStore: () => ({ put: () => {} }),
    onabort: () => {},
    oncomplete: () => {},
    error: new DOMException('full', 'QuotaExceededError'),
  }
  const database = { transaction: () => write, onclose: () => {} }
  const open = vi.fn(() => {
    const request = { result: database, onsuccess: () => {} }
    queueMicrotask(() => request.onsuccess())
    return request
  })
  vi.stubGlobal('indexedDB', { open })
  const full = vi.fn()
  events.on('storageFull', full)

  largeValues.setItem('scans', '[1]')
  const isWritten = largeValues.save()
  await vi.waitFor(() => expect(open).toHaveBeenCalled())
  await Promise.resolve()
  write.onabort()
  expect(await isWritten).toBe(false)
  expect(full).toHaveBeenCalledWith('scans', write.error)
  database.onclose()
  void largeValues.save()
  await Promise.resolve()
  expect(open).toHaveBeenCalledTimes(2)
})
