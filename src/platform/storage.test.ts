import { afterEach, expect, test, vi } from 'vitest'
import { events } from './events'
import { storage } from './storage'

declare module './storage' {
  interface StorageKeys {
    bill: { id: number }
  }
}
afterEach(() => storage.remove('bill'))

test('a full device loses nothing before the window closes, and the app hears of it', () => {
  const full = vi.fn()
  events.on('storageFull', full)
  vi.spyOn(Storage.prototype, 'setItem').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  storage.set('bill', { id: 7 })
  expect(storage.get('bill')).toEqual({ id: 7 })
  expect(full).toHaveBeenCalledOnce()
})

test('what was handed on before a reload can be removed before its owner is loaded', () => {
  sessionStorage.setItem('bill', '{"id":7}')
  storage.remove('bill')
  expect(sessionStorage.getItem('bill')).toBeNull()
})

test('broken JSON counts as absent and can be replaced', () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  localStorage.setItem('bill', '{"id":')
  expect(storage.get('bill')).toBeUndefined()
  storage.set('bill', { id: 1 })
  expect(storage.take('bill')).toEqual({ id: 1 })
  expect(storage.get('bill')).toBeUndefined()
})
