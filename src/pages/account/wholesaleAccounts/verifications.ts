import type { Text } from '@/api'
import type { Account, Address } from './accounts'
import { assumedCalls } from './accounts'

/** The fields that the user fills in once the customer's code was right. */
export interface Entered {
  phone: string
  regAddress: string
  contactName: string
  contactNumber: string
  contactAddress: string
}

interface Verification {
  verifyInterface: string
  /** The title of the form. Without one, only the code is asked for. */
  title?: Text
  path: string
  /** The fields of the change, beside the customer and the code that allows it. */
  fields: (entered: Entered, address?: Address) => object
  /** The fields that are shown, and must be filled. */
  asks: (keyof Entered)[]
}

const addressOf = ({ contactName, contactNumber, contactAddress }: Entered) => ({
  contactPerson: contactName,
  phone: contactNumber,
  completeAddress: contactAddress,
})
const address: Verification['asks'] = ['contactName', 'contactNumber', 'contactAddress']

/** Changes that need a code from the customer's phone, by the numbers that the screens have for them. */
export const verifications: Record<number, Verification> = {
  1: {
    verifyInterface: 'M_PHONE',
    title: ['changeCustomersPhone', '修改客户电话'],
    path: assumedCalls.phone,
    fields: ({ phone }) => ({ phone }),
    asks: ['phone'],
  },
  2: {
    verifyInterface: 'M_REG',
    title: ['changeRegisteredAddress', '修改客户注册地址'],
    path: assumedCalls.regAddress,
    fields: ({ regAddress }) => ({ regAddress }),
    asks: ['regAddress'],
  },
  3: {
    verifyInterface: 'M_REC',
    title: ['editDeliveryAddress', '编辑收货地址'],
    path: assumedCalls.saveAddress,
    fields: (entered, old) => ({ id: old?.id, ...addressOf(entered) }),
    asks: address,
  },
  4: {
    verifyInterface: 'D_REC',
    title: ['sureDeleteAddress', '将删除该地址'],
    path: assumedCalls.deleteAddress,
    fields: (_entered, old) => ({ id: old?.id }),
    asks: [],
  },
  5: {
    verifyInterface: 'DEFAULT_REC',
    path: '/customer/default/receive/address',
    asks: [],
    fields: (_entered, old) => ({ defaultAddress: true, id: old?.id, completeAddress: old?.completeAddress }),
  },
  6: {
    verifyInterface: 'A_REC',
    title: ['addDeliveryAddress', '新增收货地址'],
    path: assumedCalls.saveAddress,
    fields: addressOf,
    asks: address,
  },
}

export const labels: Record<keyof Entered, Text> = {
  phone: ['newPhone', '新电话'],
  regAddress: ['registeredAddress', '注册地址'],
  contactName: ['contactPerson', '联系人'],
  contactNumber: ['contactsPhone', '联系人电话'],
  contactAddress: ['deliveryAddress', '收货地址'],
}

export const blank = (): Entered => ({
  phone: '',
  regAddress: '',
  contactName: '',
  contactNumber: '',
  contactAddress: '',
})

/** Every change contains its customer and the code that was checked, so that the gateway can refuse changes without one. */
export const changeOf = (
  { customerId }: Pick<Account, 'customerId'>,
  { verifyInterface, fields }: Verification,
  code: string,
  entered: Entered,
  oldAddress?: Address,
) => ({
  ...fields(entered, oldAddress),
  contactId: customerId,
  customerIds: [customerId],
  messagecode: code,
  verifyInterface,
})

/** The form's initial values: those of an existing address, if there is one. */
export const enteredFrom = (kind: number, oldAddress?: Address): Entered => ({
  ...blank(),
  ...(kind === 3 &&
    oldAddress && {
      contactName: oldAddress.contactPerson,
      contactNumber: oldAddress.phone,
      contactAddress: oldAddress.completeAddress,
    }),
})
