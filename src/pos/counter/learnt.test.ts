import { beforeEach, expect, test } from 'vitest'
import { noConnection, plain, playBackEnd, refused } from '#test/backEnd'
import { storage } from '#test/storage'
import { state } from '@/store'
import { POSCounterPrintList as printers } from './printers'
import { JudgingConnectivity } from './terminal'

const openCounter = (counterId: number) => Object.assign(state, { posLogin: { counterId } })
beforeEach(() => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  openCounter(0)
})

test('a network or gateway error leaves the printers unknown, and only a refusal means that there are none', async () => {
  const { replies } = playBackEnd({})
  openCounter(1)
  for (const reply of [noConnection(), plain('', 429), plain('', 404)]) {
    replies['SdCounter/GetCounterPrintList'] = reply
    await expect(printers.known()).rejects.toThrow()
  }
  replies['SdCounter/GetCounterPrintList'] = refused('没有权限')
  expect(await printers.known()).toEqual([])
  // The rows can be requested again.
  expect(printers.now()).toBeUndefined()
  replies['SdCounter/GetCounterPrintList'] = [{ id: 5 }]
  expect(await printers.known()).toEqual([{ id: 5 }])
  replies['SdCounter/GetCounterPrintList'] = noConnection()
  expect(await printers.known()).toEqual([{ id: 5 }])
})

test("a wallet takes money if the chain can't check its accounts, but waits if the check fails", async () => {
  Object.assign(state, { posLogin: { counterId: 4, terminalNo: 'T4' } })
  const { replies } = playBackEnd({ 'APIParameter/CheakPayFastPayDetailInfo': plain('', 404) })
  expect(await JudgingConnectivity(2)).toEqual({ terminalCode: 'T4', counterDeviceCode: '' })
  replies['APIParameter/CheakPayFastPayDetailInfo'] = plain('', 429)
  await expect(JudgingConnectivity(2)).rejects.toThrow()
})

test('a counter never gets the printers of another counter, even from a late answer', async () => {
  let answer = (_rows: object[]) => {}
  const { replies } = playBackEnd({
    'SdCounter/GetCounterPrintList': () => new Promise<object[]>((resolve) => (answer = resolve)),
  })
  openCounter(2)
  const late = printers.load()
  await expect.poll(() => answer.length).toBe(1)
  openCounter(3)
  answer([{ id: 2 }])
  await late
  expect(printers.now()).toBeUndefined()
  replies['SdCounter/GetCounterPrintList'] = [{ id: 3 }]
  await printers.load()
  openCounter(2)
  expect(printers.now()).toBeUndefined()
})
