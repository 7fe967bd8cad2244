import { afterEach, expect, test, vi } from 'vitest'

/** Starts the app again: nothing is declared yet, and the device still has its values. */
async function newRun() {
  const { largeValues: before } = await import('./largeValues')
  const texts = before.keys().map((name) => [name, before.getItem(name)!] as const)
  vi.resetModules()
  const { largeValues } = await import('./largeValues')
  for (const text of texts) largeValues.setItem(...text)
  await largeValues.load()
  return { ...(await import('./stored')), largeValues }
}

afterEach(() => {
  localStorage.clear()
  sessionStorage.clear()
})

test('a full device loses nothing before the window closes, and the app is notified', async () => {
  const { stored } = await newRun()
  const { events } = await import('./events')
  const full = vi.fn()
  events.on('storageFull', full)
  vi.spyOn(Storage.prototype, 'setItem').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  const bill = stored<{ id: number }>('bill', { in: 'local', until: 'removed' })
  bill.set({ id: 7 })
  expect(bill.get()).toEqual({ id: 7 })
  expect(full).toHaveBeenCalledOnce()
})

test("values kept until sign-out are removed then, even if the code declaring them isn't loaded", async () => {
  const { stored, storedFamily } = await newRun()
  for (const place of ['local', 'session', 'large'] as const) {
    stored(`${place}Debts`, { in: place, until: 'signOut' }).set({ amount: 7 })
    stored(`${place}Sale`, { in: place, until: 'removed' }).set({ amount: 7 })
    storedFamily(`${place}Member:`, { in: place, until: 'signOut' }).of('13800000000').set({ name: '王' })
  }
  const later = await newRun()
  later.storage.endSignIn()
  expect([
    ...Object.keys({ ...localStorage }),
    ...Object.keys({ ...sessionStorage }),
    ...later.largeValues.keys(),
  ]).toEqual(['localSale', 'sessionSale', 'largeSale'])
})

test('values that an earlier version stored elsewhere are moved once, but never from another window', async () => {
  localStorage.setItem('openSale', '{"paid":5}')
  localStorage.setItem('purchaseHeader', '{"id":1}')
  const { stored } = await newRun()
  const sale = stored<{ paid: number }>('openSale', { in: 'large', until: 'removed' })
  const header = stored('purchaseHeader', { in: 'session', until: 'signOut' })
  expect(sale.get()).toEqual({ paid: 5 })
  expect(header.get()).toBeUndefined()
  expect(localStorage.getItem('purchaseHeader')).toBeNull()
  sale.remove()
  expect(sale.get()).toBeUndefined()
})

test('a value can be taken once, and only when there is one', async () => {
  const { stored } = await newRun()
  const answer = stored<number>('answer', { in: 'session', until: 'signOut' })
  const use = vi.fn()
  answer.take(use)
  answer.set(0)
  answer.take(use)
  answer.take(use)
  expect(use.mock.calls).toEqual([[0]])
})

test('broken JSON counts as absent and can be replaced', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  localStorage.setItem('bill', '{"id":')
  const { stored } = await newRun()
  const bill = stored<{ id: number }>('bill', { in: 'local', until: 'removed' })
  expect(bill.get()).toBeUndefined()
  bill.set({ id: 1 })
  expect(bill.get()).toEqual({ id: 1 })
})
