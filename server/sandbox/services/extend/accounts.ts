import { service } from '../../service'
import { accounts } from '../../wholesale/accounts'

/** The wholesale customers for whom a user acts. */
export default service('everybody', {
  'basicdata/user/contacts/list/find/userContacts': accounts.list,
  'basicdata/user/contacts/list/update/user/default/contacts': accounts.setDefault,
  'basicdata/binding/find/customers': accounts.customersOfPhone,
  'basicdata/binding/find/users': accounts.users,
  'basicdata/binding/add/userContacts': accounts.bind,
  'basicdata/binding/del/userContacts': accounts.unbind,
  'basicdata/binding/del/myself/userContacts': accounts.leave,
  'basicdata/customer/send/phone/code': accounts.sendCode,
  'basicdata/customer/check/phone/code': accounts.checkCode,
  'basicdata/customer/update/phone': accounts.setPhone,
  'basicdata/customer/update/regAddress': accounts.setRegAddress,
  'basicdata/customer/save/receive/address': accounts.saveAddress,
  'basicdata/customer/default/receive/address': accounts.setDefaultAddress,
  'basicdata/customer/delete/receive/address': accounts.deleteAddress,
})
