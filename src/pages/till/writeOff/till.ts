import { call, type Text } from '@/api'
import { pageAddress, type PageQuery } from '@/platform'
import { maySell } from '@/pos/counter'
import { kept, state } from '@/store'
import {
  eventRegistration,
  ownRecords,
  recordsOf,
  writeOffTillCoupon,
  type CodeAnswer,
  type CodeService,
  type Way,
} from '@/writeOff'

const texts = 'guider_codeScanningVerification'
const folder = '/pages/mobilePOS/ScanCodeVerification'
const as = 'cashier' as const

/** Tells the guide service who is at the till now, in the form that it knows. */
export function identifyCashier() {
  const { employeeTypeCode: userId, employeeTypeID: employeeId } = state.posLogin ?? {}
  const ouId = kept.ouId.get()
  const bytes = new TextEncoder().encode(
    JSON.stringify({ groupId: kept.USER_INFO.get()?.groupId, ouId, userId, employeeId, employeeOuId: ouId }),
  )
  kept.CrmWxToken.set(btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')))
}
/** Asks in the cashier's name: another may have signed in since the page was opened. */
const asCashier = <T>(ask: () => Promise<T>) => {
  identifyCashier()
  return ask()
}
const mayWriteOff = () => maySell('ScanCodeVerification')
const shopId = () => Number(state.posLogin?.shopID)
const records = (activeType: number) => pageAddress(`${folder}/WriteOffRecord/WriteOffRecord`, { activeType })

const codeService = (activeType: number): CodeService => ({
  texts: [texts],
  refusedCode: 1,
  mayWriteOff,
  shopId,
  records: records(activeType),
  lookUp: (luckCode) =>
    asCashier(() =>
      call.get<CodeAnswer>('wx', 'GuiderV2MemberService/GetCheckLuckDetail', { activeType, luckCode }, { as }),
    ),
  writeOff: (luckCode) =>
    asCashier(() =>
      call.post<CodeAnswer>(
        'wx',
        `GuiderV2MemberService/CheckLuck?${new URLSearchParams({ activeType: String(activeType), luckCode })}`,
        undefined,
        { as },
      ),
    ),
  details: (code) => pageAddress(`${folder}/WriteOffDetails/WriteOffDetails`, { index: activeType, code }),
})

const couponService = (): CodeService => {
  const body = (couponCode: string) => ({
    ouid: Number(kept.ouId.get()),
    shopid: shopId(),
    couponCode,
    sourceTag: 1 as const,
  })
  return {
    texts: [texts],
    isCoupon: true,
    refusedCode: -1,
    mayWriteOff,
    shopId,
    lookUp: (code) => call.post<CodeAnswer>('crmPort', 'CrmCouponUsage/GetCoupon', body(code)),
    writeOff: (code) => writeOffTillCoupon(body(code)),
    details: (code) => pageAddress(`${folder}/CouponDetails/CouponDetails`, { code }),
  }
}

export const start = {
  title: ['ScanCodeVerification', '扫码核销'] as Text,
  texts: [texts],
  typed: `${folder}/manualWriteOff/manualWriteOff?index=${eventRegistration}`,
  records: records(eventRegistration),
  ways: [
    { action: ['codeWriteOff', '活动核销'] as Text, service: () => codeService(eventRegistration) },
    { action: ['couponWriteOff', '用券核销'] as Text, service: couponService },
  ],
}

const way = {
  prompt: ['PleaseQualificationCodePresented', '请输入用户出示的资格码'] as Text,
  action: ['ConfirmWriteoff', '确认核销'] as Text,
  drops: /[^A-Za-z0-9]/g,
}
export const typed: { ways: Way[] } = {
  ways: [
    { ...way, tab: ['signInWriteOff', '签到核销'], service: (query) => codeService(query.number('index')) },
    { ...way, tab: ['couponsWriteOff', '优惠券核销'], service: couponService },
  ],
}
export const codeDetails = {
  service: (query: PageQuery) => codeService(query.number('index')),
  title: ['EventDetails', '活动详情'] as Text,
}
export const couponDetails = { service: couponService, title: ['CouponDetails', '优惠券详情'] as Text }
export const recordList = {
  kind: (query: PageQuery) =>
    recordsOf<{ activeType: number }>(texts, (body, options) =>
      asCashier(() =>
        ownRecords(
          {
            ...(body as Parameters<typeof ownRecords>[0]),
            activeType: query.number('activeType') || eventRegistration,
          },
          { ...options, as },
        ),
      ),
    ),
}
