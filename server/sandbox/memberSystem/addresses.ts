import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { members } from './people'

const address = (
  id: number,
  cardCode: string,
  contactPerson: string,
  mobile: string,
  district: string,
  completeAddress: string,
  more: Fields = {},
) => ({
  id,
  cardCode,
  addressTag: '家',
  adAreaLevel1: '浙江省',
  adAreaLevel2: '杭州市',
  adAreaLevel3: district,
  completeAddress,
  contactPerson,
  phone: '',
  mobile,
  postCode: '310000',
  isDefault: false,
  moblieAreaCode: '86',
  posTage: 10,
  selfShop: '',
  selfStock: '',
  selfShopName: '',
  ...more,
})

const editable = [
  'addressTag',
  'adAreaLevel1',
  'adAreaLevel2',
  'adAreaLevel3',
  'completeAddress',
  'contactPerson',
  'phone',
  'mobile',
  'postCode',
  'moblieAreaCode',
] as const

/** Members' former delivery addresses. */
const addresses = (world: Pick<World, 'keep'>) =>
  world.keep('memberAddresses', () => [
    address(1, 'VIP00001', '王芳', '13900000001', '西湖区', '文三路 188 号 3 幢 502 室', { isDefault: true }),
    address(2, 'VIP00001', '王建国', '13700000011', '滨江区', '江南大道 20 号', { addressTag: '父母', posTage: 12 }),
    address(3, 'VIP00002', '刘洋', '13900000002', '上城区', '中山中路 66 号'),
  ])

const cardOf = (world: World, code: unknown) =>
  members(world).find(({ cardCode, mobile }) => [cardCode, mobile].includes(String(code)))?.cardCode
const addressesOfCard = (world: World, card?: string) => addresses(world).filter(({ cardCode }) => cardCode === card)
const shownAddress = ({ cardCode: _card, ...rest }: Fields) => rest

export const addressesOf = (world: World, code: unknown) =>
  addressesOfCard(world, cardOf(world, code)).map(shownAddress)

/** Corrects one of a member's addresses, or adds one. A member has one usual address at most. */
export function saveAddress(world: World, input: Fields) {
  const card = cardOf(world, input.memberCardCodeOrMobile) ?? refuse('会员不存在')
  const allAddresses = addresses(world)
  const memberAddresses = addressesOfCard(world, card)
  const existingAddress = memberAddresses.find(({ id }) => id === Number(input.id))
  if (Number(input.id) && !existingAddress) refuse('地址不存在')
  if (!input.contactPerson || !input.mobile || !input.completeAddress) refuse('请填写联系人、电话和地址')
  const editedAddress =
    existingAddress ?? address(Math.max(...allAddresses.map(({ id }) => id)) + 1, card, '', '', '', '')
  for (const name of editable) editedAddress[name] = String(input[name] ?? '') as never
  if (input.isDefault) for (const one of memberAddresses) one.isDefault = false
  editedAddress.isDefault = !!input.isDefault
  if (!existingAddress) allAddresses.push(editedAddress)
  return shownAddress(editedAddress)
}
