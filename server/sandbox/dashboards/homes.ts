import type { Request } from '../service'
import type { Account, Home } from '../world/people'

export type Role = 'company' | 'manager' | 'salesman'

const homes: Record<Home, { name: string; roleType?: Role }> = {
  provinceManager: { name: '区域经理首页', roleType: 'manager' },
  groupSaleMan: { name: '集团管理首页', roleType: 'company' },
  salesMan: { name: '业务员首页', roleType: 'salesman' },
  templeteOne: { name: '集团首页', roleType: 'company' },
  storeManager: { name: '店长首页' },
  shopEmployee: { name: '店员首页' },
}

/** The homes that the chain has given the user; the first one opens. */
const homesOf = ({ homes: own = [] }: Account) => own
export const hasHome = (user: Account, role: Role) => homesOf(user).some((home) => homes[home].roleType === role)

const banners = [
  { text: '年末大促', colour: '#2563eb', page: 'retailData' },
  { text: '会员关怀周', colour: '#0f9d6b', page: 'memberDeliveryFollow' },
]

/** The picture of a banner, by its path. */
export function drawnBanner(path: string) {
  const banner = banners[Number(/^banners\/(\d)\.svg$/.exec(path)?.[1] ?? NaN)]
  if (!banner) return
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 720 200">
    <rect width="720" height="200" fill="${banner.colour}"/>
    <circle cx="610" cy="40" r="150" fill="#fff" opacity=".12"/>
    <text x="48" y="118" font-size="52" font-weight="700" fill="#fff" font-family="sans-serif">${banner.text}</text>
  </svg>`
}

export function homePages({ user, origin }: Pick<Request, 'user' | 'origin'>) {
  return homesOf(user).map((home, index) => ({
    id: index + 1,
    ...homes[home],
    moduleCode: `appFirstScreen.${home}`,
    banners: banners.map(({ page }, bannerId) => ({
      bannerId,
      content: `banners/${bannerId}.svg`,
      url: `${origin}/prod/h5Extend/#/${page}`,
    })),
  }))
}
