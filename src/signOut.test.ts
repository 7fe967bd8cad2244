import { afterEach, expect, test } from 'vitest'
import { session } from '@/api'
import { transferData } from '@/pages/purchasing/inquiries/kept'
import { clearSale } from '@/pos/members'
import { checkout, chosenAddress, keepSale, openSale, sale } from '@/pos/sale'
import { kept } from '@/store'
import { otherMemberDetail } from '@/tillServices'
import { storeUser } from '#test/openPage'
import { storage } from '#test/storage'

afterEach(() => clearSale())

const left = () => JSON.stringify([{ ...localStorage }, { ...sessionStorage }])

test.each([false, true])(
  'the next user finds nothing of the last one; a sale stays only with money in it: %s',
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
