import { expect, test } from 'vitest'
import { playBackEnd, type Sent } from '#test/backEnd'
import { opens } from '#test/till'
import { state } from '@/store'
import { initPOSCenterTimer, isOn, stopPOSCenterTimer } from './switches'

test('each service switches its own features, whatever it says of the others', async () => {
  playBackEnd({
    ...opens(),
    'SdPosConfig/GetPosSaleOpenPara': { isSoldout: true, isOpenWholeActivity: true },
    'McGetPosShopConfig/GetPosSaleOpenPara': { isOpenBundleActivity: true, isOpenWholeActivity: false },
  })
  await initPOSCenterTimer(true)
  stopPOSCenterTimer()
  const names = ['isSoldout', 'isOpenBundleActivity', 'isOpenWholeActivity', 'isOpenPosShowProperty'] as const
  expect(names.map(isOn)).toEqual([true, true, false, false])
})

test("a late answer for one shop doesn't switch off the features of the next", async () => {
  let answerLate = () => {}
  const late = new Promise<void>((resolve) => (answerLate = resolve))
  playBackEnd({
    ...opens(),
    'McGetPosShopConfig/GetPosSaleOpenPara': async ({ fields }: Sent) => {
      if (fields.shopId === '11') await late
      return { isOpenBundleActivity: fields.shopId === '12' }
    },
  })
  const open = (shopID: number) => {
    state.posLogin = { shopID } as never
    return initPOSCenterTimer(true)
  }
  const firstShop = open(11)
  await open(12)
  answerLate()
  await firstShop
  stopPOSCenterTimer()
  expect(isOn('isOpenBundleActivity')).toBe(true)
})
