import { expect, test, vi } from 'vitest'
import { events } from './events'
import { newDisk } from '#test/valuesDisk'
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

  // iOS has closed the database in the background, and only a new page can open it.
  open.mockImplementation(() => {
    const error = new DOMException('Connection to Indexed Database server lost. Refresh the page to try again')
    const request = { result: database, error, onsuccess: () => {}, onerror: () => {} }
    queueMicrotask(() => request.onerror())
    return request
  })
  database.onclose()
  largeValues.setItem('scans', '[1,2]')
  expect(await largeValues.save()).toBe(false)
  expect(Object.values(localStorage)).toContain('[1,2]')
  expect(full).toHaveBeenCalledOnce()
})

test('values saved while the disk is full survive a killed app, and never replace newer ones', async () => {
  const disk = newDisk()
  /** The next start after the app was killed, which fires no "pagehide". */
  const start = async () => {
    vi.resetModules()
    const { largeValues: values } = await import('./largeValues')
    await values.load()
    return values
  }
  const first = await start()
  first.setItem('sale', 'goods')
  expect(await first.save()).toBe(true)
  disk.isFull = true
  first.setItem('sale', 'goods and a payment')
  expect(await first.save()).toBe(false)

  // Still full, so the copy must survive this start too.
  for (let starts = 0; starts < 2; starts++) expect((await start()).getItem('sale')).toBe('goods and a payment')

  const last = await start()
  await last.save()
  const copies = { ...localStorage }
  disk.isFull = false
  last.setItem('sale', 'next customer')
  expect(await last.save()).toBe(true)
  expect(Object.keys(localStorage)).toEqual([])
  // A killed browser may restore entries that were removed just before.
  Object.assign(localStorage, copies)
  expect((await start()).getItem('sale')).toBe('next customer')
})

test('values that a full disk refused to one window are read by another, but never written by it', async () => {
  const disk = newDisk()
  const held: { name: string }[] = []
  const locks = {
    query: async () => ({ held }),
    async request(name: string, _options: object, hold: () => Promise<void>) {
      const lock = { name }
      held.push(lock)
      await hold()
      held.splice(held.indexOf(lock), 1)
    },
  }
  Object.defineProperty(navigator, 'locks', { value: locks, configurable: true })
  const openWindow = async () => {
    vi.resetModules()
    const { largeValues: values } = await import('./largeValues')
    await values.load()
    return values
  }
  const first = await openWindow()
  disk.isFull = true
  first.setItem('scans', '3 coats')
  expect(await first.save()).toBe(false)
  const second = await openWindow()
  expect(second.getItem('scans')).toBe('3 coats')
  await second.save()

  disk.isFull = false
  first.removeItem('scans')
  first.setItem('bill', 'saved')
  expect(await first.save()).toBe(true)
  await second.save()
  expect([...disk.rows.keys()].filter((key) => key !== 'takenOver')).toEqual(['bill'])
  await vi.waitFor(() => expect(held).toEqual([]))
  Reflect.deleteProperty(navigator, 'locks')
})

test("a page back from the browser's cache takes over later values, but keeps its own newest ones", async () => {
  newDisk()
  let answer = () => {}
  const query = () => new Promise((resolve) => (answer = () => resolve({ held: [] })))
  Object.defineProperty(navigator, 'locks', { value: { query }, configurable: true })
  vi.resetModules()
  const { largeValues: values } = await import('./largeValues')
  const isLoaded = values.load()
  answer()
  await isLoaded
  values.setItem('scans', 'first')
  window.dispatchEvent(new Event('pagehide'))
  for (const key of ['scans', 'bill']) localStorage.setItem(`left:${Date.now() + 1}-later:${key}`, 'later')
  window.dispatchEvent(new Event('pageshow'))
  values.setItem('scans', 'newest')
  answer()
  await vi.waitFor(() => expect(values.getItem('bill')).toBe('later'))
  expect(values.getItem('scans')).toBe('newest')
  Reflect.deleteProperty(navigator, 'locks')
})
