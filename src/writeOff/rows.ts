import type { Translate } from '@/api'
import { dayText, tenthsText, isKnownDate, momentText, moneyText } from '@/common'
import type { Found } from './codeService'

const time = (value?: string | null) => (isKnownDate(value) ? momentText(value) : '')
const day = (value?: string) => (isKnownDate(value) ? dayText(value) : '')

/** The details of a coupon or a prize, as far as they are known. */
export function rowsOf(found: Found, t: Translate): [label: string, value: string][] {
  const {
    couponCode,
    couponName,
    couponTypeid,
    denomination,
    discount,
    expdAmount,
    effectiveStart,
    effectiveEnd,
    usageTime,
    name,
    activeName,
    prizeName,
    memberName,
    luckTime,
  } = found
  const isCoupon = !!(couponCode ?? couponName)
  const rows: [string, string | number | undefined][] = isCoupon
    ? [
        [t('CouponNames', '券名称'), couponName],
        [
          t('validity', '有效期'),
          day(effectiveStart) || day(effectiveEnd) ? `${day(effectiveStart)} -- ${day(effectiveEnd)}` : '',
        ],
        [t('FaceValue1', '面值'), couponTypeid === 1 && denomination ? moneyText(denomination) : ''],
        [t('discount', '折扣'), couponTypeid === 2 && discount ? t('offOfTen', '{0} 折', tenthsText(discount)) : ''],
        [
          t('couponThreshold', '门槛'),
          expdAmount === undefined
            ? ''
            : expdAmount
              ? t('fromAmountOn', '满 {0} 元可用', expdAmount)
              : t('NoAmountThreshold', '无金额门槛'),
        ],
        [t('memberName', '会员'), memberName],
        [t('usageTimeStr', '核销时间'), time(usageTime)],
        [t('WriteoffPlace', '核销地点'), name],
      ]
    : [
        [t('activityName', '活动名称'), activeName],
        [t('prizeName', '奖品'), prizeName],
        [t('memberName', '会员'), memberName],
        [t('validUntil', '有效期至'), day(effectiveEnd)],
        [t('usageTimeStr', '核销时间'), time(luckTime)],
        [t('WriteoffPlace', '核销地点'), name],
      ]
  return rows.flatMap(([label, value]) => (value ? [[label, String(value)]] : []))
}
