import type { Fields } from '../service'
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

/** Members' former delivery addresses. */
const addresses = (world: Pick<World, 'keep'>) =>
  world.keep('memberAddresses', () => [
    address(1, 'VIP00001', '王芳', '13900000001', '西湖区', '文三路 188 号 3 幢 502 室', { isDefault: true }),
    address(2, 'VIP00001', '王建国', '13700000011', '滨江区', '江南大道 20 号', { addressTag: '父母', posTage: 12 }),
    address(3, 'VIP00002', '刘洋', '13900000002', '上城区', '中山中路 66 号'),
  ])

export function addressesOf(world: World, code: unknown) {
  const member = members(world).find(({ cardCode, mobile }) => [cardCode, mobile].includes(String(code)))
  return addresses(world)
    .filter(({ cardCode }) => cardCode === member?.cardCode)
    .map(({ cardCode: _card, ...shown }) => shown)
}
