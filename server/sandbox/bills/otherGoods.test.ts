import { beforeEach, expect, test } from 'vitest'
import { createServer } from '../../app'
import { stock } from '../engine/stock'
import { goods } from '../world/goods'

type Ask = (path: string, body?: object) => Promise<any> // eslint-disable-line @typescript-eslint/no-explicit-any -- answers are read field by field
let office: Ask
let server: ReturnType<typeof createServer>

beforeEach(async () => {
  server = createServer({})
  const form = new URLSearchParams({ grant_type: 'password', username: 'office@demo.com', password: 'demo1234' })
  const { access_token } = await (await server.app.request('/connect/token', { method: 'POST', body: form })).json()
  office = async (path, body = {}) => {
    const [prefix, method] = path.includes(':') ? path.split(':') : ['invenhub', path]
    const reply = await server.app.request(`/${prefix}/api/services/app/${method}`, {
      method: 'POST', body: JSON.stringify(body), headers: { Authorization: `Bearer ${access_token}`, 'Content-Type': 'application/json' },
    })
    const { result, error } = await reply.json()
    return error ? { refused: error.message } : result
  }
})

test('a receipt takes what its application has left, and what it gives up is open again', async () => {
  const { skuId, barcode } = goods(server.sandbox!.world).skus[0]
  const lying = () => stock(server.sandbox!.world).qty(20, skuId)
  const before = lying()
  const line = (qty: number) => ({ skuId, qty })
  const place = { outOuId: 3, outStockId: 20 }
  const [application, receipt] = ['InvOtherOutReqManagement', 'InvOtherOutManagement']

  const { id } = await office(`${application}/Create`, { ...place, reqDtlCreateDtoList: [line(5)] })
  expect(await office(`${application}/Circulation`, { id })).toHaveProperty('refused')
  await office(`${application}/Send`, { ids: [id] })
  await office(`${application}/Audit`, { ids: [id] })
  const made = await office(`${application}/Circulation`, { id })
  // A lost answer or a second tap makes no second receipt.
  expect(await office(`${application}/Circulation`, { id })).toHaveProperty('refused')
  const { sBillNo } = await office(`${receipt}/Get`, { id: made.id })
  const [held] = (await office(`${receipt}/Paging`, { id: made.id })).pagedResultDtoList.items
  expect(held).toMatchObject({ barcode, outQty: 5 })

  expect(await office(`${receipt}/Update`, { id: made.id, dtlUpdateDtoList: [{ ...held, outQty: 6 }] })).toHaveProperty('refused')
  await office(`${receipt}/Update`, { id: made.id, dtlUpdateDtoList: [{ ...held, outQty: 3 }] })
  expect(await office('PublicManagement/SbillDateQuery', { billCode: sBillNo, billType: 19 })).toMatchObject([{ skuId, qty: 2 }])
  await office(`${receipt}/Send`, { ids: [made.id] })
  await office(`${receipt}/Audit`, { ids: [made.id] })
  expect(lying()).toBe(before - 3)
  expect((await office(`${application}/QueryDataPage`, { id, isSource: true })).pagedResultDtoList.items).toMatchObject([{ outStatus: 2 }])

  const statement = await office('invreport:InvOutReportManagement/QueryByBill', { stockId: [20], effectiveTimeStart: new Date(Date.now() - 60_000) })
  expect(statement).toMatchObject({ totalDto: { billCount: 1, qty: 3 } })
})
