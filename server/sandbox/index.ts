import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { Hono, type Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { firstTillDay } from './book/sales'
import { become } from './chains'
import { chainSites } from './chain/webPages'
import { mustHaveAccess } from './engine/access'
import { partnerPages } from './finance/partner'
import { receiptService } from './finance/receipts'
import { hub } from './hub'
import { guestsPhone } from './guest'
import { mall } from './guider/mall'
import { buyersPhone } from './phone'
import { houses } from './smartMachine/housesPage'
import { inChinese, wordsFor } from './inEnglish'
import { simulateConnection } from './simulatedConnection'
import { memberSystem } from './memberSystem'
import { varyAnswers, answerWithoutRows } from './emptyValues'
import { inOtherNames } from './otherNames'
import { outward, typeOfAnswer } from './outgoingAnswers'
import { pictureHost } from './pictures'
import { shellPath, shellScript } from './printers/shellPage'
import { scannerCodes } from './scannerBox'
import { anyCase, Plain, Refusal, type Access, type Method, type Request, type Service } from './service'
import { makePastSales, pastDays } from './till/pastSales'
import { receiptPage } from './till/receiptPage'
import { tokenEndpoint, Tokens, type SignInRules } from './tokens'
import { callOf, noted, noteVerb } from './unread'
import { verbOf } from './verbs'
import { createWorld } from './world'

const servicesFolder = fileURLToPath(new URL('./services/', import.meta.url))

/**
 * The calls of the chain's gateway have long addresses, so each file of this folder holds the calls of one subject by
 * their addresses.
 */
const gateway = 'extend/'

/** Finds the service that answers a call, by its file's name. Files are loaded when they are first needed. */
function findServices() {
  const names = readdirSync(servicesFolder, { recursive: true, encoding: 'utf8' })
  const files = names.filter((name) => /(?<!\.test)\.ts$/.test(name)).map((name) => name.replaceAll('\\', '/'))
  const gatewayFiles = files.filter((file) => file.startsWith(gateway))
  const filesByAddress = new Map(files.map((file) => [file.slice(0, -3).toLowerCase(), file]))
  const servicesByFile = new Map<string, Promise<{ default: Service }>>()
  async function load(file: string) {
    // Node looks for the file at each import, so loaded files are remembered. The import needs the whole address on
    // Windows, where Vite takes a path such as C:/… for the name of a package.
    if (!servicesByFile.has(file))
      servicesByFile.set(file, import(/* @vite-ignore */ new URL(`./services/${file}`, import.meta.url).href))
    return (await servicesByFile.get(file)!).default
  }

  return async (address: string, method: string) => {
    if (address.startsWith(gateway)) {
      const call = `${address}/${method}`.slice(gateway.length)
      return (await Promise.all(gatewayFiles.map(load))).map((service) => callIn(service, call)).find(Boolean)
    }
    const file = filesByAddress.get(address.toLowerCase())
    return file === undefined ? undefined : callIn(await load(file), method)
  }
}

/** A call of a service, and who may make it. */
function callIn({ access, openMethods, methods }: Service, name: string) {
  const found = Object.keys(methods).find((method) => method.toLowerCase() === name.toLowerCase())
  if (found === undefined) return undefined
  const run = methods[found]
  const isOpen = !!openMethods?.includes(name)
  return { run, isOpen, access: isOpen ? { menus: 'everybody' as const } : (run.access ?? access) }
}

export interface SandboxOptions extends SignInRules {
  /** How long a token lives, in seconds. */
  tokenSeconds?: number
  /** The tokens of the previous sandbox, whose users stay signed in. */
  tokens?: Tokens
  /** How many more goods there are than the demo shop sells, for benchmarks. */
  productCount?: number
  /** Whether the tills start with two weeks of sales. */
  pastSales?: boolean
  /**
   * Sends empty values as a missing field, null and "" in turn, as real services do. The number says which one comes
   * first: 0, 1 or 2.
   */
  nothing?: number
  /** These addresses answer without any rows, as in a chain that has set nothing there yet. */
  unset?: RegExp
  /** Another chain than the demo's: a number that draws one, or what differs in it, such as "SD0058=3, a small chain". */
  chain?: string
}

/** An ERP to try the app on: one retailer, in memory, the same at each start. */
export function createSandbox(options: SandboxOptions = {}) {
  const app = new Hono()
  const world = createWorld()
  world.keep('productCount', () => options.productCount ?? 0)
  world.keep('passwordKey', () => options.passwordKey)
  const chain = become(world, options.chain ?? '')
  firstTillDay(world, options.pastSales ? pastDays : 0)
  if (options.pastSales) makePastSales(world)
  const tokens = new Tokens(options.tokenSeconds ?? 3600)
  if (options.tokens) tokens.takeOver(options.tokens, world.accounts)
  const findCall = findServices()

  // Only signed-in users send files and photos; other requests are short.
  const [short, long] = [64 * 1024, 64 * 1024 * 1024].map((maxSize) => bodyLimit({ maxSize }))
  app.use((context, next) => (tokens.userOf(context.req.header('authorization')) ? long : short)(context, next))
  if (process.env.LINE) app.use(simulateConnection(process.env.LINE))
  if (options.nothing !== undefined) app.use(varyAnswers(options.nothing))
  if (options.unset) app.use(answerWithoutRows(options.unset))
  app.post('/connect/token', tokenEndpoint(world, tokens, options))
  app.get('/.well-known/openid-configuration', (context) =>
    context.json({ revocation_endpoint: `${originOf(context)}/connect/revocation` }),
  )
  app.post('/connect/revocation', async (context) => {
    tokens.end(String((await context.req.parseBody()).token))
    return context.body(null, 200)
  })
  app.route('/pictures', pictureHost(world))
  app.get(shellPath, (context) =>
    context.body(shellScript(), 200, { 'Content-Type': 'text/javascript', 'Cache-Control': 'no-cache' }),
  )
  app.route('/sandbox/phone', buyersPhone(world))
  app.route('/sandbox/rooms', houses(world))
  app.route('/sandbox/guest', guestsPhone(world))
  app.route('/memberSystem', memberSystem(world, tokens))
  app.route('/mall', mall(world))
  app.route('/receipts', receiptService(world, tokens))
  app.route('/sandbox', partnerPages(world))
  app.route('/', chainSites(world))
  app.get('/sandbox/receipt', (context) => {
    const page = receiptPage(world, context.req.query('q'))
    return page ? context.html(page) : context.notFound()
  })
  app.get('/sandbox/compliance', (context) =>
    context.html(
      '<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><p>申请的商品须有合格的检验报告，名称和零售价与包装一致。',
    ),
  )
  app.get('/sandbox/barcodes', (context) => {
    const say = wordsFor(context)
    const inWords = (name: string) => name.split('：').map(say).join(say('：'))
    return context.json(scannerCodes(world).map((row) => ({ ...row, kind: say(row.kind), name: inWords(row.name) })))
  })

  app.all('*', async (context, next) => {
    // "/prod" and "/uat" only name the chain's installation.
    // A record's number may follow the method.
    const match = /^(?:\/(?:prod|uat))?\/(.+?)\/api\/(?:services\/app\/)?(.+)\/([^/\d][^/]*)(?:\/(\d+))?$/.exec(
      context.req.path,
    )
    if (!match) return next()
    const [, prefix, name, method, id] = match
    const foundCall = await findCall(`${prefix}/${name}`, method)
    if (!foundCall) {
      console.warn(`sandbox: nobody serves ${context.req.method} ${context.req.path}`)
      return context.json({ success: false, error: { message: '接口不存在' } }, 404)
    }
    const [call, verb] = [callOf(context.req.path), context.req.method]
    if (verb !== (verbOf(call) ?? verb))
      return context.json({ success: false, error: { message: `接口不支持 ${verb}` } }, 405)
    if (verb !== (verbOf(call) ?? 'POST')) noteVerb(world, call, verb)
    const user = tokens.userOf(context.req.header('authorization'))
    if (!user && !foundCall.isOpen) return context.json({ success: false, error: { message: '未登录' } }, 401)
    return answer(context, foundCall.run, foundCall.access, { user: user!, world }, id)
  })
  return { app, world, chain, tokens, upgrade: hub(world, tokens) }
}

async function bodyOf(context: Context): Promise<unknown> {
  const type = context.req.header('content-type') ?? ''
  if (type.includes('json'))
    return context.req
      .text()
      .then((text) => JSON.parse(text, inChinese) as unknown)
      .catch(() => undefined)
  return /form/.test(type) ? context.req.parseBody() : undefined
}

async function answer(
  context: Context,
  run: Method,
  access: Access,
  userAndWorld: Pick<Request, 'user' | 'world'>,
  id?: string,
) {
  const body = await bodyOf(context)
  const query = Object.fromEntries(
    Object.entries(context.req.queries()).map(([name, values]) => [name, values.length > 1 ? values : values[0]]),
  )
  const fields = { ...query, ...(!Array.isArray(body) && (body as object)), ...(id && { id }) }
  const { request, check } = noted(
    {
      ...userAndWorld,
      body,
      input: anyCase(fields),
      headers: context.req.raw.headers,
      setHeader: (name, value) => context.header(name, value),
      origin: originOf(context),
    },
    context.req.path,
  )
  try {
    mustHaveAccess(request, access)
    const result = await run(request)
    check(result)
    const replyBody = result instanceof Plain ? result.body : { success: true, result: result ?? null, error: null }
    const call = callOf(context.req.path)
    const text = outward(replyBody, { call, language: userAndWorld.user?.language })
    return context.body(inOtherNames(userAndWorld.world, call, text), 200, {
      'Content-Type': typeOfAnswer(call),
    })
  } catch (error) {
    if (!(error instanceof Refusal)) {
      console.error(`sandbox: ${context.req.path}`, error)
      return context.json({ success: false, error: { message: '服务器内部错误' } }, 500)
    }
    return context.json(
      { success: false, result: null, error: { code: error.code, message: error.message } },
      error.status as 400,
    )
  }
}

export function originOf(context: Context) {
  const { protocol, host } = new URL(context.req.url)
  return `${context.req.header('x-forwarded-proto') ?? protocol.replace(':', '')}://${context.req.header('host') ?? host}`
}
