import { once } from 'node:events'
import type { Server } from 'node:http'
import { connect, type AddressInfo } from 'node:net'
import { createAdaptorServer } from '@hono/node-server'
import { beforeAll, expect, test, vi } from 'vitest'
import { createServer } from '../app'
import { startPrintService } from './printService'
import { signIn } from './testing'

let token: string
const ports: Record<string, number> = {}
beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const server = createServer({})
  ;({ token } = await signIn(server, 'clerk'))
  const http = createAdaptorServer({ fetch: server.app.fetch }) as Server
  http.on('upgrade', server.sandbox!.upgrade).listen(0)
  const printing = startPrintService(0)
  await Promise.all([http, printing].map((started) => once(started, 'listening')))
  ports.sandbox = (http.address() as AddressInfo).port
  ports.printing = (printing.address() as AddressInfo).port
  return () => [http, printing].forEach((started) => started.close())
})

/** A frame as browsers send it. Its text is masked with a key, which is all zeros here. */
const frame = (text: string) => Buffer.concat([Buffer.from([0x81, 0x80 + text.length, 0, 0, 0, 0]), Buffer.from(text)])
const malformed = Buffer.from([0xff, 0xff])
const bills = '/invenhub/hubs/bills?access_token='

test.each([
  ['sandbox', '//', 400],
  ['sandbox', ':x', 400],
  ['sandbox', '/elsewhere', 400],
  ['sandbox', `${bills}nobody`, 401],
  ['sandbox', bills, 101, malformed],
  ['printing', '/c_webskt/', 101, malformed],
  ['printing', '/devices', 101, malformed],
  ['printing', '/devices', 101, frame('no JSON')],
  ['printing', '/devices', 101, frame('[null]')],
])(
  'the %s server keeps running after a broken socket connection to %s',
  async (name, path, status, message?: Buffer) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    const headers = ['Host: localhost', 'Connection: Upgrade', 'Upgrade: websocket', 'Sec-WebSocket-Version: 13']
    const own = path === bills ? token : ''
    const request = [`GET ${path}${own} HTTP/1.1`, ...headers, `Sec-WebSocket-Key: ${'A'.repeat(22)}==`, '', '']
    // The first connection is reset at once, the second one sends its message.
    const [gone, socket] = [connect(ports[name]), connect(ports[name])]
    const reset = once(gone, 'close')
    gone.write(request.join('\r\n'), () => gone.resetAndDestroy())
    socket.write(request.join('\r\n'))
    const [answer] = await once(socket, 'data')
    expect(String(answer)).toContain(`HTTP/1.1 ${status} `)
    if (message) socket.write(message)
    // On a busy machine the first connection may be the later one.
    await Promise.all([reset, once(socket.resume(), 'close')])
    expect((await fetch(`http://localhost:${ports[name]}/`)).status).toBeGreaterThan(0)
  },
)
