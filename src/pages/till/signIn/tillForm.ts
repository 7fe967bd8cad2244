import { patch, pick, readDate, serverTime } from '@/common'
import { kept } from '@/store'

export interface ShopRow {
  id: number
  shopCode: string
  shopName: string
  stockId: number
  opAreaCode: string
  opAreaId: number
}
export interface Shift {
  id: number
  classCode: string
  className: string
  startTime: string
  endTime: string
}
export interface Counter {
  id: number
  counterName: string
  terminalNo: string
  allinpayTerminalNumber: string
  isDefault?: boolean
}

/** The record that a till keeps of its sign-in: who works where. */
export const emptyForm = () => ({
  organizationID: '' as number | '',
  organizationalCode: '',
  organizationName: '',
  organizationCode: undefined as string | undefined,
  shopID: '' as number | '',
  shopCode: '',
  shopName: '',
  stockID: '' as number | '',
  opAreaCode: '',
  opAreaId: '' as number | '',
  employeeTypeID: '' as number | '',
  employeeTypeCode: undefined as string | undefined,
  employeeTypeName: '',
  shifts: '',
  shiftsId: '' as number | '',
  shiftsName: '',
  counterId: '' as number | '',
  counterName: '',
  terminalNo: undefined as string | undefined,
  allinpayTerminalNumber: undefined as string | undefined,
})
export type TillForm = ReturnType<typeof emptyForm>

/** Cashier, counter and shift: all fields that depend on the shop. */
const people = [
  ...(['employeeTypeID', 'employeeTypeCode', 'employeeTypeName', 'shifts', 'shiftsId', 'shiftsName'] as const),
  ...(['counterId', 'counterName', 'terminalNo', 'allinpayTerminalNumber'] as const),
]
export const clearPeople = (form: TillForm) => void patch(form, pick(emptyForm(), people))

export const ofShop = ({ id, shopCode, shopName, stockId, opAreaCode, opAreaId }: ShopRow) => ({
  shopID: id,
  shopCode,
  shopName,
  stockID: stockId,
  opAreaCode,
  opAreaId,
})
export const ofCashier = ({
  id,
  employeeCode,
  employeeName,
}: {
  id: number
  employeeCode: string
  employeeName: string
}) => ({ employeeTypeID: id, employeeTypeCode: employeeCode, employeeTypeName: employeeName })
export const ofShift = ({ id, classCode, className }: Shift) => ({
  shifts: classCode,
  shiftsId: id,
  shiftsName: className,
})
export const ofCounter = ({ id, counterName, terminalNo, allinpayTerminalNumber }: Counter) => ({
  counterId: id,
  counterName,
  terminalNo,
  allinpayTerminalNumber,
})

const secondOfDay = (moment: string | Date) => {
  const date = readDate(moment)
  return date.getHours() * 3600 + date.getMinutes() * 60 + date.getSeconds()
}

/** Whether a shift is on, to the second. One that runs past midnight is never chosen by itself. */
const time_range = (start: string, end: string, now: Date) =>
  secondOfDay(start) <= secondOfDay(now) && secondOfDay(now) <= secondOfDay(end)

export const shiftNow = (shifts: Shift[], now = serverTime()) =>
  shifts.find(({ startTime, endTime }) => time_range(startTime, endTime, now))

export const usualCounter = (counters: Counter[]) =>
  counters.length === 1 || counters[0]?.isDefault ? counters[0] : undefined

/** The fields that follow from the user: the organisation, and for a store user the shop. */
export function fromUser(): Partial<TillForm> {
  const user = kept.USER_INFO.get()
  const organisation = {
    organizationID: kept.ouId.get() ?? ('' as const),
    organizationalCode: user?.ouCode ?? '',
    organizationName: kept.ouName.get() ?? '',
  }
  if (kept.platformType.get() !== 2) return user?.versionType === 1 && kept.platformType.get() !== 5 ? {} : organisation
  return {
    ...organisation,
    shopID: kept.CurrentShopID.get() ?? '',
    shopName: kept.CurrentShopName.get() ?? '',
    shopCode: kept.CurrentShop.get()?.code ?? '',
  }
}
