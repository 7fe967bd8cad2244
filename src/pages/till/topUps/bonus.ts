import { add, divide, multiply } from '@/common/posArithmetic'

export interface GradeRule {
  depositAmount?: number
  depositPresentIntegral?: number
}

/** Points for the member's grade: in proportion, not by whole steps. */
export const gradePoints = (amount: number, { depositAmount = 0, depositPresentIntegral = 0 }: GradeRule = {}) =>
  depositAmount && depositPresentIntegral && amount >= depositAmount
    ? Math.round(divide(multiply(amount, depositPresentIntegral), depositAmount))
    : 0

export const sumScore = (points: number, activity?: { persentIntegral?: number } | null) =>
  add(points, Number(activity?.persentIntegral ?? 0))

/** Amounts are whole numbers: any other text returns 0. */
export const wholeAmount = (text: string | number) => (/^[1-9]\d*$/.test(String(text)) ? Number(text) : 0)
