import { expect, test, vi } from 'vitest'
import { send } from './http'

vi.unmock('./sendWithProgress')

test('a long answer is read in pieces, without breaking characters at their borders', async () => {
  const names = Array.from({ length: 30_000 }, (_, index) => `羊毛大衣${index}`)
  vi.stubGlobal(
    'fetch',
    async () => new Response(JSON.stringify(names), { headers: { 'Content-Type': 'application/json' } }),
  )
  const { data } = await send({ method: 'GET', url: '/names', long: true })
  vi.unstubAllGlobals()
  expect(data).toEqual(names)
})

test('an upload may take longer than other requests, as long as it makes progress', async () => {
  vi.useFakeTimers()
  const sent = {
    upload: {} as { onprogress(event: object): void },
    open: vi.fn(),
    send: vi.fn(),
    onabort: () => {},
    abort: () => sent.onabort(),
  }
  vi.stubGlobal('XMLHttpRequest', function XMLHttpRequest() {
    return sent
  })
  const ended = vi.fn()
  void send({ method: 'POST', url: '/files', body: new FormData(), progress: () => {} }).then(ended)
  for (let loaded = 1; loaded <= 5; loaded++) {
    await vi.advanceTimersByTimeAsync(90_000)
    sent.upload.onprogress({ lengthComputable: true, loaded, total: 10 })
  }
  expect(ended).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(120_000)
  expect(ended).toHaveBeenCalledWith(expect.objectContaining({ status: 1 }))
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
