import { isKnownDate, moneyText, serverTime, utcTime } from '@/common'
import type { MemberTag } from '@/guider/customers'

/** A member as the guide service returns it. */
export interface MemberInfo {
  /** 0: a customer who is no member. */
  id: number
  customerId: number
  ouId: number
  memberName: string
  cardCode: string
  moblie: string
  birthYear: number
  birthMonth: number
  birthDay: number
  createdTime: string
  expendLastTime: string
  expendLastShop?: string
  totalExpendAmount: number
  totalExpendTime: number
  unitPrice: number
  age?: number
  gradeId_GradeName?: string
  regSourceidTValue?: string
  svrEmployeeId_EmployeeName?: string
  svrShopId_ShopName?: string
  adAreaLevel1?: string
  adAreaLevel2?: string
  adAreaLevel3?: string
  remark?: string
  portraitUrl?: string
  externalUserid?: string
  tagList?: MemberTag[] | null
}

export type Birth = Pick<MemberInfo, 'birthYear' | 'birthMonth' | 'birthDay'>
/** "1990.6.18"; nothing while none is known. */
export const birthText = ({ birthYear, birthMonth, birthDay }: Birth) =>
  birthYear || birthMonth || birthDay ? `${birthYear}.${birthMonth}.${birthDay}` : ''
/** The years 1 and 3000 stand for never. */
export const lastPurchaseText = ({ expendLastTime }: MemberInfo) =>
  isKnownDate(expendLastTime) ? utcTime(expendLastTime) : '-'
/** Cents only where there are some. */
export const amountText = (amount: number) => moneyText(amount, '¥', Number.isInteger(amount) ? 0 : 2)
export const isAfterToday = (date: Date, now = serverTime()) =>
  date.getTime() >= new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1).getTime()
