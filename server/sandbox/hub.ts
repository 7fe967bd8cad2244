import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import type { Request } from './service'
import { ignoreErrors } from './sockets'
import type { Tokens } from './tokens'
import type { World } from './world'

/** Ends each message, since several may arrive at once. */
const end = '\u001e'
const write = (...messages: object[]) => messages.map((message) => JSON.stringify(message) + end).join('')

const tokenOf = (authorization: string | null) => (authorization ?? '').replace(/^Bearer /, '')
const listeners = (world: World) => world.keep('hub', () => new Map<WebSocket, string>())

/** The listeners at the chain's gateway, each with its token and kind of document. */
const chainListeners = (world: World) => world.keep('chainHub', () => new Map<WebSocket, string>())

/** Takes the sockets over which the app waits for the end of long work, and refuses all others. */
export function hub(world: World, tokens: Tokens) {
  const server = new WebSocketServer({ noServer: true })
  return (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    ignoreErrors(socket)
    const refuse = (status: string) => void socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`)
    const address = `http://localhost${request.url}`
    const { pathname, searchParams } = new URL(URL.canParse(address) ? address : 'http://localhost')
    const isChains = /^\/(prod|uat)\/extend\/basicdata\/api\/services\/app\/link$/.test(pathname)
    if (!isChains && pathname !== '/invenhub/hubs/bills') return refuse('400 Bad Request')
    const token = searchParams.get('access_token') ?? ''
    if (!tokens.userOf(token)) return refuse('401 Unauthorized')
    server.handleUpgrade(request, socket, head, (client) => {
      ignoreErrors(client)
      if (isChains) {
        chainListeners(world).set(client, `${token}/${searchParams.get('group')}`)
        return void client.on('close', () => chainListeners(world).delete(client))
      }
      client.once('message', () => {
        client.send(write({}))
        listeners(world).set(client, token)
      })
      client.on('close', () => listeners(world).delete(client))
    })
  }
}

/** Sends the result to the device that has started the work. Without a listener the work is done all the same. */
export function notify({ world, headers }: Request, target: string, model: object) {
  const ownListeners = [...listeners(world)].filter(([, token]) => token === tokenOf(headers.get('authorization')))
  for (const [client] of ownListeners) client.send(write({ type: 6 }, { type: 1, target, arguments: [{ model }] }))
}

/** Sends the result by the chain's gateway, whose messages look different. */
export function notifyChainListeners(
  { world, headers }: Request,
  group: string,
  result: { isError: boolean; message: string },
) {
  const ownListeners = [...chainListeners(world)].filter(
    ([, name]) => name === `${tokenOf(headers.get('authorization'))}/${group}`,
  )
  for (const [client] of ownListeners) client.send(JSON.stringify({ type: 1, result }))
}
