import { expect, test } from 'vitest'
import { playBackEnd } from '#test/backEnd'
import { opens } from '#test/till'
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
