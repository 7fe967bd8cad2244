import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, look, openDevice, phone, signIn, startServer } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('a user signs in, reloads, and goes on with a new token when the back end refuses the first', async () => {
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await look(page, 'launcher')
  await page.reload()
  await page.locator('[data-route="pages/home/home"]').waitFor()

  const token = () => page.evaluate(() => localStorage.getItem('token'))
  const before = await token()
  shop.sandbox.tokens.expireAll()
  await page.getByRole('button', { name: '我的' }).click()
  await expect.poll(token).not.toBe(before)
  await page.locator('[data-route="pages/login/login"]').waitFor({ state: 'detached' })
  expect(page.url()).toContain('pages/Buyer/person/person')
})

test('on an English device the states of bills are English, too', async () => {
  const page = await openDevice({ ...phone, locale: 'en-US' })
  await page.goto(shop.address)
  await page.getByPlaceholder('Phone number or account').fill('manager@demo.com')
  await page.getByPlaceholder('Password').fill('demo1234')
  await page.getByLabel('I accept').check()
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
  await page.locator('[data-route="pages/home/home"]').waitFor()
  await expect
    .poll(() => shop.sandbox.world.accounts.find(({ userCode }) => userCode === 'manager')?.language)
    .toBe('en')
  await page.goto(`${shop.address}/#/pages/inv/applicationForAllocation/applicationForAllocationList`)
  await page
    .locator('.bill-card', { hasText: /Draft|In approval|In effect/ })
    .first()
    .waitFor()
})

test('a back end on another origin works through the app’s server, and no secret reaches the browser', async () => {
  const backEnd = await startServer({ sandbox: { clientSecret: 'S3cret' } })
  const relayed = await startServer({ relay: { hosts: [backEnd.address], clientSecret: 'S3cret' } })
  const page = await openDevice(phone)
  const seen: string[] = []
  page.on('request', (request) => seen.push(request.url() + (request.postData() ?? '')))
  await signIn(page, relayed.address, 'office')
  expect(seen.filter((request) => request.includes('S3cret') || request.startsWith(backEnd.address))).toEqual([])
  relayed.stop()
  backEnd.stop()
})

test('the built app contains no account of the sandbox', () => {
  const files = readdirSync('dist', { recursive: true, encoding: 'utf8' }).filter((name) =>
    /\.(js|html|json)$/.test(name),
  )
  const telling = files.filter((name) => /demo1234|@demo\.com/.test(readFileSync(join('dist', name), 'utf8')))
  expect(files.length).toBeGreaterThan(10)
  expect(telling).toEqual([])
})
