import { call, type Text } from '@/api'
import { guide } from '@/guider/guide'
import { pageAddress, type PageQuery } from '@/platform'
import { eventRegistration, ownRecords, recordsOf, type CodeAnswer, type CodeService, type Way } from '@/writeOff'
import { shopNameOf } from './coupons'

export const texts = 'guider_codeScanningVerification'
/**
 * The activities whose codes guides can write off. Their type is the index in this list plus one. So far guides can't
 * choose between them.
 */
export const activityTypes: { name: string; language: string; type: number }[] = [
  { name: '预约抽签', language: 'DrawAppointment', type: 1 },
  { name: '活动报名', language: 'EventRegistration', type: eventRegistration },
]

/** The guide service knows the shop by the token. */
export const codeService = (activeType: number): CodeService => ({
  texts: [texts],
  refusedCode: 1,
  shopId: () => guide.shopId,
  shopName: () => shopNameOf(guide.shopId),
  records: '/pages/guider/WriteOffRecord/WriteOffRecord',
  lookUp: (luckCode) =>
    call.get<CodeAnswer>('wx', 'GuiderV2MemberService/GetCheckLuckDetail', { activeType, luckCode }),
  writeOff: (luckCode) =>
    call.post<CodeAnswer>(
      'wx',
      `GuiderV2MemberService/CheckLuck?${new URLSearchParams({ activeType: String(activeType), luckCode })}`,
    ),
  mayWriteOff: () => guide.can('guider_codeScanningVerification'),
  details: (code) => pageAddress('/pages/guider/WriteOffDetails/WriteOffDetails', { index: activeType, code }),
})

export const typed: { ways: Way[] } = {
  ways: [
    {
      prompt: ['PleaseQualificationCodePresented', '请输入用户出示的资格码'],
      action: ['ConfirmWriteoff', '确认核销'],
      service: (query) => codeService(query.number('index') + 1),
    },
  ],
}
export const details = {
  service: (query: PageQuery) => codeService(query.number('index')),
  title: ['EventDetails', '活动详情'] as Text,
}
export const recordList = {
  kind: () =>
    recordsOf<{ activeType: number }>(
      texts,
      (body, options) => ownRecords(body as Parameters<typeof ownRecords>[0], options),
      {
        tabs: activityTypes.map(({ name, language, type }) => ({
          text: [language, name],
          fields: { activeType: type },
        })),
        firstTab: 1,
        isOfUser: true,
      },
    ),
}
