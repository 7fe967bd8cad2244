import { session } from '@/api'
import { chain } from '@/chain'

export interface Address {
  id: number
  contactPerson: string
  phone: string
  completeAddress: string
  defaultAddress: boolean
}

/** A wholesale customer for whom the user may act. */
export interface Account {
  customerId: number
  contactCode: string
  contactName: string
  /** Verification codes are sent to this number. */
  phone: string
  regAddress: string
  /** 1: may be used. */
  status: number
  defaultCustomer: boolean
  receiveAddresses?: Address[]
}

/** Somebody who acts for a customer. */
export interface BoundUser {
  userId: number
  userName: string
  userCode: string
  phone: string
}

export const gateway = chain('accounts')
export const userId = () => session.user.value?.userId ?? ''

/** After a binding has changed: the launcher offers the user's customers. Without an answer it learns them with the next sign-in. */
export const learnCustomers = () => session.reloadUser().catch(() => {})

/** Requests whose names are assumed, after the pattern of similar ones. */
export const assumedCalls = {
  phone: '/customer/update/phone',
  regAddress: '/customer/update/regAddress',
  saveAddress: '/customer/save/receive/address',
  deleteAddress: '/customer/delete/receive/address',
  customersOfPhone: '/binding/find/customers',
  bind: '/binding/add/userContacts',
  boundUsers: '/binding/find/users',
  unbind: '/binding/del/userContacts',
}

/** The name of the list with an account's addresses isn't known: it is the one whose rows have an address. */
export async function accountsOf(contactCodeOrName?: string) {
  const { data } = await gateway.get<{ userCustomerDtos?: Account[] }>('/user/contacts/list/find/userContacts', {
    userId: userId(),
    pageNum: 1,
    pageSize: 1000,
    ...(contactCodeOrName && { contactCodeOrName }),
  })
  return (data?.userCustomerDtos ?? []).map((account) => ({
    ...account,
    receiveAddresses: Object.values(account).find(
      (rows): rows is Address[] => Array.isArray(rows) && rows.some((row) => !!row?.completeAddress),
    ),
  }))
}

/** Accounts in use come first, the latest before the others. */
export const inOrder = (accounts: Account[]) => [
  ...accounts.filter(({ status }) => status === 1).reverse(),
  ...accounts.filter(({ status }) => status !== 1),
]

export const isPhone = (text: string) => /^1[3-9]\d{9}$/.test(text)
