import { once } from 'node:events'
import { request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { PrintJob } from '../../../src/print/service/PrintJob'
import { startPrintService } from './index'

let service: ReturnType<typeof startPrintService>
const port = () => (service.address() as AddressInfo).port
beforeAll(async () => {
  vi.stubGlobal('location', { origin: 'http://shop' })
  vi.spyOn(console, 'log').mockImplementation(() => {})
  service = startPrintService(0)
  await once(service, 'listening')
})
afterAll(() => void service.close())

async function send(job: PrintJob, act: string) {
  const socket = new WebSocket(`ws://localhost:${port()}/c_webskt/`)
  await once(socket, 'open')
  job.setPage({ taskid: 'T1' })
  socket.send(job.createPostDataString(act))
  const [answer] = await once(socket, 'message')
  socket.close()
  return String(answer)
}

test("the print service keeps the paper size and the layout of the app's print job", async () => {
  const job = new PrintJob()
  job.PRINT_INITA(0, 0, '241mm', '140mm', '调拨单')
  job.ADD_PRINT_TEXT('1in', 20, '50%', 24, '<b>1=2</b>')
  job.SET_PRINT_STYLEA(0, 'ItemType', 1)
  job.NewPageA()
  job.ADD_PRINT_BARCODEA('billCode', 10, 20, 200, 48, '128A', 'DB1')
  expect(await send(job, 'print')).toBe('T1=1')

  const [sheet] = await (await fetch(`http://localhost:${port()}/jobs?tid=T1`)).json()
  expect(sheet).toMatchObject({
    title: '调拨单',
    paper: { width: 241, height: 140 },
    items: [
      { kind: 'text', top: 96, left: 20, html: '&#60;b&#62;1=2&#60;/b&#62;', itemType: 1, group: 0 },
      { kind: 'barcode', name: 'billCode', group: 1, html: expect.stringMatching(/<svg.*<span>DB1/) },
    ],
  })
  expect(sheet.items[0].width).toBeCloseTo(455.4, 0)
})

test.each([
  ['the app on this machine', 'http://localhost:8080', 'localhost', true],
  ['the app at this address', 'http://127.0.0.1:8080', '127.0.0.1', true],
  ['a foreign page', 'https://elsewhere.test', 'localhost', false],
  ['a foreign page whose name was led here', 'http://elsewhere.test:8000', 'elsewhere.test:8000', false],
  ['a page without an address', 'null', 'localhost', false],
])('only the app itself may print and change printers (request from %s)', async (_who, Origin, Host, may) => {
  const headers = { Origin, Host }
  const socket = new WebSocket(`ws://127.0.0.1:${port()}/c_webskt/`, { headers })
  const opened = new Promise((resolve) => socket.on('open', () => resolve(true)).on('error', () => resolve(false)))
  const asked = new Promise((resolve) =>
    request({ port: port(), path: '/printers/nobody', method: 'POST', headers }, (reply) =>
      resolve(reply.resume().statusCode),
    ).end('{}'),
  )
  expect([await opened, await asked]).toEqual([may, may ? 404 : 403])
  socket.close()
})

test('an empty print job is refused, and a port that is taken is reported', async () => {
  expect(await send(new PrintJob(), 'print')).toMatch(/^ErrorMS=/)
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
  startPrintService(port())
  await vi.waitFor(() => expect(warned).toHaveBeenCalledWith(expect.stringContaining('is taken')))
})
