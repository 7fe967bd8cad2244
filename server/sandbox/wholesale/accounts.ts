import { Plain, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { customers } from '../world/customers'

/*
 * The chain's gateway: for which wholesale customers a user may act, and which of their data may be changed with a code
 * that the customer has received. Errors are codes in its answers, not refusals.
 */

interface Binding {
  userId: number
  customerId: number
  isDefault: boolean
}

interface Address {
  id: number
  contactPerson: string
  phone: string
  completeAddress: string
  defaultAddress: boolean
}

const bindings = (world: World) =>
  world.keep('bindings', (): Binding[] => [
    { userId: 104, customerId: 501, isDefault: true },
    { userId: 104, customerId: 502, isDefault: false },
    { userId: 101, customerId: 521, isDefault: true },
    { userId: 101, customerId: 501, isDefault: false },
    { userId: 106, customerId: 501, isDefault: true },
    { userId: 106, customerId: 525, isDefault: false },
  ])
/** Whether a user acts for a customer. */
export const isBound = (world: World, userId: number, customerId: number) =>
  bindings(world).some((binding) => binding.userId === userId && binding.customerId === customerId)
const addresses = (world: World) =>
  world.keep(
    'customerAddresses',
    () =>
      new Map(
        customers(world).map(({ id, contactPerson, phone, completeAddress }): [number, Address[]] => [
          id,
          [{ id: id * 10, contactPerson, phone, completeAddress, defaultAddress: true }],
        ]),
      ),
  )
const regAddresses = (world: World) => world.keep('regAddresses', () => new Map<number, string>())

/** The customers for whom the user may act, whoever the request names. */
const ownBindings = ({ user, world }: Pick<Request, 'user' | 'world'>) =>
  bindings(world).filter(({ userId }) => userId === user.userId)

const success = (data: unknown, message = '') => new Plain({ code: 200, message, data })
const failure = (message: string) => new Plain({ code: 400, message, data: null })
const customerOf = (world: World, id: unknown) => customers(world).find((customer) => customer.id === Number(id))

/** Confirmed codes by phone and purpose. Each allows one change. */
const confirmedCodes = (world: World) => world.keep('checkedCodes', () => new Set<string>())
const keyOf = (phone: unknown, { verifyInterface, code, messagecode }: Fields) =>
  [phone, verifyInterface, code ?? messagecode].join('/')
const withConfirmedCode =
  (change: (request: Request) => Plain): Method =>
  (request) => {
    const { input, world } = request
    const phone =
      input.verifyInterface === 'BIND' || input.verifyInterface === 'UNBIND'
        ? input.phone
        : customerOf(world, input.contactId)?.phone
    return confirmedCodes(world).delete(keyOf(phone, input)) ? change(request) : failure('验证码已失效，请重新获取')
  }

/** Changes one of a customer's lists of addresses. */
const changeAddresses = (change: (all: Address[], input: Fields) => Address[]) =>
  withConfirmedCode(({ input, world }) => {
    const all = addresses(world)
    all.set(Number(input.contactId), change(all.get(Number(input.contactId)) ?? [], input))
    return success(null, '保存成功')
  })

export const accounts = {
  list: ((request) => {
    const { input, world } = request
    const rows = ownBindings(request).flatMap(({ customerId, isDefault }) => {
      const customer = customerOf(world, customerId)
      if (!customer || !`KH${customerId}`.includes(String(input.contactCodeOrName ?? ''))) return []
      const regAddress = regAddresses(world).get(customerId) ?? customer.completeAddress
      return [
        {
          customerId,
          contactCode: `KH${customerId}`,
          contactName: customer.contactName,
          phone: customer.phone,
          regAddress,
          status: customerId === 502 ? 0 : 1,
          defaultCustomer: isDefault,
          receiveAddresses: addresses(world).get(customerId),
        },
      ]
    })
    return success({ userCustomerDtos: rows })
  }) satisfies Method,
  setDefault: ((request) => {
    const { input } = request
    const userBindings = ownBindings(request)
    if (!userBindings.some(({ customerId }) => customerId === Number(input.customerId)))
      return failure('您没有绑定该客户')
    for (const binding of userBindings) {
      if (binding.customerId === Number(input.customerId)) binding.isDefault = String(input.default) === 'true'
      else if (String(input.default) === 'true') binding.isDefault = false
    }
    return success(null, '设置成功')
  }) satisfies Method,

  sendCode: (({ input, world }) => {
    world.sendCode(input.phone)
    return success(null, '发送成功')
  }) satisfies Method,
  checkCode: (({ input, world }) => {
    if (!world.takeCode(input.phone, input.code)) return failure('验证码错误')
    confirmedCodes(world).add(keyOf(input.phone, input))
    return success(null)
  }) satisfies Method,

  setPhone: withConfirmedCode(({ input, world }) => {
    // The code of the new number must be confirmed too.
    if (!confirmedCodes(world).delete([input.phone, 'NEW_PHONE', input.newPhoneCode].join('/')))
      return failure('新电话的验证码已失效')
    Object.assign(customerOf(world, input.contactId)!, { phone: input.phone })
    return success(null, '修改成功')
  }),
  setRegAddress: withConfirmedCode(({ input, world }) => {
    regAddresses(world).set(Number(input.contactId), input.regAddress)
    return success(null, '修改成功')
  }),
  setDefaultAddress: changeAddresses((all, { id }) =>
    all.map((address) => ({ ...address, defaultAddress: address.id === Number(id) })),
  ),
  saveAddress: changeAddresses((all, { id, contactPerson, phone, completeAddress }) => {
    const entered = { contactPerson, phone, completeAddress }
    if (id) return all.map((address) => (address.id === Number(id) ? { ...address, ...entered } : address))
    return [...all, { id: Date.now(), defaultAddress: !all.length, ...entered }]
  }),
  deleteAddress: changeAddresses((all, { id }) => all.filter((address) => address.id !== Number(id))),

  customersOfPhone: ((request) => {
    const { input, world } = request
    if (!confirmedCodes(world).has(keyOf(input.phone, input))) return failure('验证码已失效，请重新获取')
    const boundIds = ownBindings(request).map(({ customerId }) => customerId)
    const customersWithPhone = customers(world).filter(({ phone }) => phone === input.phone)
    return success(
      customersWithPhone.map(({ id, contactName }) => ({
        customerId: id,
        contactName,
        contactCode: `KH${id}`,
        bindingExists: boundIds.includes(id),
      })),
    )
  }) satisfies Method,
  bind: withConfirmedCode(({ input, world, user }) => {
    for (const customerId of input.customerIds as number[]) {
      if (customerOf(world, customerId)?.phone !== input.phone) return failure('客户与手机号不符')
      bindings(world).push({ userId: user.userId, customerId, isDefault: false })
    }
    return success(null, '绑定成功')
  }),
  users: ((request) => {
    const { input, world } = request
    if (!ownBindings(request).some(({ customerId }) => customerId === Number(input.customerId))) return success([])
    const customerBindings = bindings(world).filter(({ customerId }) => customerId === Number(input.customerId))
    return success(
      customerBindings.map(({ userId }) => {
        const { userName, userCode, phoneNumber } = world.accounts.find((account) => account.userId === userId)!
        return { userId, userName, userCode, phone: phoneNumber }
      }),
    )
  }) satisfies Method,
  unbind: withConfirmedCode(({ input, world }) => {
    const { phoneNumber } = world.accounts.find(({ userId }) => userId === Number(input.userId)) ?? {}
    return phoneNumber === input.phone ? leave(world, input) : failure('用户与手机号不符')
  }),
  leave: (({ input, world, user }) =>
    leave(world, { customerId: input.customerId, userId: user.userId })) satisfies Method,
}

function leave(world: World, { customerId, userId }: Fields) {
  const all = bindings(world)
  const at = all.findIndex((binding) => binding.customerId === Number(customerId) && binding.userId === Number(userId))
  if (at >= 0) all.splice(at, 1)
  return success(null, '解绑成功')
}
