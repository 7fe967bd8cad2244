import { expect, test, vi } from 'vitest'
import { createServer } from '../app'

async function signedIn(options: Parameters<typeof createServer>[0] = {}) {
  const { app, sandbox } = createServer(options)
  const form = new URLSearchParams({ grant_type: 'password', username: 'manager@demo.com', password: 'demo1234' })
  const grant = await (await app.request('/connect/token', { method: 'POST', body: form })).json()
  const ask = (path: string, init: RequestInit = {}) =>
    app.request(path, {
      ...init,
      headers: { Authorization: `Bearer ${grant.access_token}`, 'Content-Type': 'application/json' },
    })
  return { app, sandbox: sandbox!, grant, ask }
}
const current = '/basicdata/api/services/app/OuManagement/GetWithCurrentUser'

test("a tenant is found by its group's login name, and its gateway is the address that was asked", async () => {
  const { app } = createServer({})
  const path = '/prod/tpf/api/services/app/GloTenantEnvironment/GetEnvironmentConfigurationByLoginDomainName'
  const find = async (name: string) =>
    (await (await app.request(`${path}?GroupLoginDomainName=${name}`, { headers: { host: 'shop:1' } })).json()).result
  expect(await find('demo')).toMatchObject([{ gatewayDomainName: 'http://shop:1' }])
  expect(await find('nobody')).toEqual([])
})

test('a token is valid until it expires, and a refresh token can be used only once', async () => {
  const { app, sandbox, grant, ask } = await signedIn()
  expect((await (await ask(current)).json()).result).toMatchObject({ userName: '李敏', platformType: 2 })
  sandbox.tokens.expireAll()
  expect((await ask(current)).status).toBe(401)

  const form = () => new URLSearchParams({ grant_type: 'refresh_token', refresh_token: grant.refresh_token })
  const refresh = async () => (await app.request('/connect/token', { method: 'POST', body: form() })).json()
  expect(await refresh()).toHaveProperty('access_token')
  expect(await refresh()).toHaveProperty('error')
})

test('a token is refused after its user has signed out', async () => {
  const { app, grant, ask } = await signedIn()
  const { revocation_endpoint } = await (await app.request('/.well-known/openid-configuration')).json()
  const body = new URLSearchParams({ token: grant.access_token })
  await app.request(new URL(revocation_endpoint).pathname, { method: 'POST', body })
  expect((await ask(current)).status).toBe(401)
})

test('users stay signed in when the sandbox is created again with the same tokens', async () => {
  const { sandbox, grant } = await signedIn()
  const { app } = createServer({ sandbox: { tokens: sandbox.tokens } })
  const headers = { Authorization: `Bearer ${grant.access_token}` }
  expect((await app.request(current, { headers })).status).toBe(200)
})

test('an unknown method is answered with 404, and a refusal with its own message', async () => {
  const { ask } = await signedIn()
  expect((await ask('/basicdata/api/services/app/OuManagement/Nonsense')).status).toBe(404)
  const refusal = await ask('/basicdata/api/services/app/ShopLoginConfig/ValidateCodeByKey?phoneNum=1&code=2', {
    method: 'POST',
  })
  expect(await refusal.json()).toMatchObject({ success: false, error: { message: '验证码错误' } })
})

test('user records carry no password', async () => {
  const { ask } = await signedIn()
  expect(await (await ask(current)).text()).not.toContain('demo1234')
})

test('an answer is delayed by the milliseconds that LINE sets', async () => {
  vi.stubEnv('LINE', '60')
  const { ask } = await signedIn()
  const began = performance.now()
  expect((await ask(current)).status).toBe(200)
  expect(performance.now() - began).toBeGreaterThan(50)
  vi.unstubAllEnvs()
})
