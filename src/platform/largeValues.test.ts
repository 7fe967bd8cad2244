import { expect, test, vi } from 'vitest'
import { events } from './events'
import { largeValues } from './largeValues'

test('a full device is told of, and a database that the browser closed is opened again', async () => {
  const write = { objectStore: () => ({ put: () => {} }), onabort: () => {}, error: new DOMException('full', 'QuotaExceededError') }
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
  await largeValues.save()
  write.onabort()
  expect(full).toHaveBeenCalledWith('scans', write.error)
  database.onclose()
  await largeValues.save()
  expect(open).toHaveBeenCalledTimes(2)
})
