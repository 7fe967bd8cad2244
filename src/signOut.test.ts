import { readFileSync } from 'node:fs'
import { afterEach, expect, test } from 'vitest'
import { session } from '@/api'
import { transferData } from '@/pages/purchasing/inquiries/kept'
import { clearSale } from '@/pos/members'
import { checkout, chosenAddress, keepSale, openSale, sale } from '@/pos/sale'
import { keptDeviceId } from '@/scan/kept'
import { kept } from '@/store'
import { otherMemberDetail } from '@/tillServices'
import { storeUser } from '#test/openPage'
import { storage } from '#test/storage'

afterEach(() => clearSale())

const left = () => JSON.stringify([{ ...localStorage }, { ...sessionStorage }])

test.each([false, true])(
  'a sign-out leaves no data of the user, and an open sale only with a payment in it: %s',
  (isPaid) => {
    storage.clear()
    kept.USER_INFO.set({ ...storeUser, phoneNumber: '13800138001' })
    kept.token.set('T')
    transferData.set({ selectData: [{ supplierName: '华美服饰' }] as never, supllierId: 7 })
    chosenAddress.set({ mobile: '13800138002' } as never)
    Object.assign(sale, { memberDetail: { mobile: '13800138003' } })
    if (isPaid) Object.assign(checkout, { payments: [{ amount: 20 }] })
    keepSale()
    otherMemberDetail.value = { mobile: '13800138004' } as never
    session.end()
    expect(otherMemberDetail.value).toBeNull()
    expect(left()).not.toMatch(/1380013800[12]|华美服饰|"T"/)
    const open = openSale.get()
    expect([!!open, left().includes('13800138003') || !!JSON.stringify(open)?.includes('13800138003')]).toEqual([
      isPaid,
      isPaid,
    ])
  },
)

test('a required update ends the sign-in, and leaves the work for the same user', () => {
  storage.clear()
  kept.USER_INFO.set(storeUser)
  kept.token.set('T')
  Object.assign(sale, { memberDetail: { mobile: '13800138003' } })
  keepSale()
  session.end({ keepsWork: true })
  expect([kept.token.get(), session.isUser(storeUser), !!openSale.get()]).toEqual([undefined, true, true])
})

test("an app that can't start can end the sign-in, and keeps the device id that its counts need", () => {
  storage.clear()
  kept.token.set('T')
  keptDeviceId.set('D1')
  document.body.innerHTML = '<div id="app"></div>'
  window.eval(readFileSync('public/check-device.js', 'utf8'))
  window.dispatchEvent(new Event('error'))
  const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === '清除登录信息')
  button!.click()
  expect([kept.token.get(), keptDeviceId.get()]).toEqual([undefined, 'D1'])
})

test('a web view that is too old to read the app says so, and doesn’t blame the network', () => {
  document.body.innerHTML = '<div id="app"></div>'
  const { any } = Promise
  Object.assign(Promise, { any: undefined })
  window.eval(readFileSync('public/check-device.js', 'utf8'))
  Object.assign(Promise, { any })
  expect(document.body.textContent).toContain('缺少：Chrome 87 或更新的浏览器内核')
})
