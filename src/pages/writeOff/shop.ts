import { call, type Text } from '@/api'
import { pageAddress, type PageQuery } from '@/platform'
import { useScope } from '@/store'
import { activeType, recordsOf, shopRecords, type CodeAnswer, type CodeService, type Way } from '@/writeOff'

/** Where a prize is handed out, and of which activity it is. */
export interface Place {
  activeType: number
  shopId: number | ''
  shopIdOuId: number | ''
}
const texts = 'guider_codeScanningVerification'

/** A store user writes off for the user's own shop, whatever the address says. */
function placeIn(query: PageQuery): Place {
  const { isStore, shop, ouId } = useScope()
  const idInQuery = (name: string) => query.number(name) || ''
  return {
    activeType: query.number('activeType'),
    shopId: isStore ? (shop?.id ?? '') : idInQuery('shopId'),
    shopIdOuId: isStore ? ouId : idInQuery('shopIdOuId'),
  }
}

/** The chain's own service, which needs to know the shop. */
export function storeService({ activeType: type, shopId, shopIdOuId }: Place): CodeService {
  const ask = (method: string, luckCode: string, more = {}) =>
    call.post<CodeAnswer>('crmPort', `CrmActivityVerification/${method}`, {
      activeType: type,
      luckCode,
      shopId,
      shopIdOuId,
      ...more,
    })
  return {
    texts: [texts],
    refusedCode: 1,
    shopId: () => shopId,
    records: pageAddress('/pages/writeOff/WriteOffRecord/WriteOffRecord', { activeType: type, shopId, shopIdOuId }),
    lookUp: (code) => ask('GetCheckLuckDetailByUser', code),
    // Unlike the guide's service, this one may return an empty answer. If it doesn't refuse, the write-off is done.
    async writeOff(code) {
      const answer = (await ask('CheckLuckByUser', code, { memberId: '' })) as CodeAnswer | null
      return { ...answer, code: answer?.code ?? 0 }
    },
    // Without a stored list, all types are allowed.
    mayWriteOff: () => activeType.get()?.some((allowed) => allowed.type === type) ?? true,
    details: (code) =>
      pageAddress('/pages/writeOff/WriteOffDetails/WriteOffDetails', { activeType: type, code, shopId, shopIdOuId }),
  }
}
const service = (query: PageQuery) => storeService(placeIn(query))

export const typed: { ways: Way[] } = {
  ways: [
    {
      prompt: ['PleaseQualificationCodePresented', '请输入用户出示的资格码'],
      action: ['ConfirmWriteoff', '确认核销'],
      service,
    },
  ],
}
export const details = { service, title: ['EventDetails', '活动详情'] as Text }

/** The write-offs of one shop, activity by activity. */
const recordKind = (query: PageQuery) => {
  const types = activeType.get() ?? []
  const place = placeIn(query)
  return recordsOf<{ activeType: number }>(
    texts,
    (body, options) =>
      shopRecords({ ...(body as Parameters<typeof shopRecords>[0]), shopId: place.shopId || 0 }, options),
    {
      tabs: types.map(({ name, type }) => ({ text: ['', name], fields: { activeType: type } })),
      firstTab: Math.max(
        0,
        types.findIndex(({ type }) => type === place.activeType),
      ),
    },
  )
}
export const recordList = { kind: recordKind }
