import { call, withLists, type Text, type Translate } from '@/api'
import type { PageOfRows } from '@/components'
import type { LoggedRecipient } from '@/guider/requests'

/** One sent message, as the service has logged it. */
export interface MassRecord {
  id: number
  fans: LoggedRecipient[] | null
  succeededNum: number
  failedNum: number
  contentTypeId?: number | null
  contentKeyValue?: string | null
  issueTime: string
}

export const askLog = (skipCount: number, maxResultCount: number, signal?: AbortSignal) =>
  call.get<PageOfRows<MassRecord>>('wx', 'GuiderV2BatchSend/GetAllLogs', { skipCount, maxResultCount }, { signal })

/** Loads a record by its id: after a reload nothing is passed by another page. */
export async function findRecord(id: number): Promise<MassRecord | undefined> {
  for (let skip = 0; ; skip += 50) {
    const { items, totalCount } = withLists(await askLog(skip, 50), 'items')
    const found = items.find((record) => record.id === id)
    if (found || !items.length || skip + items.length >= totalCount) return found
  }
}

/** The names of sent items, by their type. */
const kinds: Record<number, Text> = {
  1: ['sentPicture', '照片'],
  2: ['massGoods', '商品'],
  3: ['sentCoupon', '卡券'],
  4: ['massActivity', '活动'],
}
const phrase = 5
export function contentText({ contentTypeId, contentKeyValue }: MassRecord, t: Translate) {
  const kind = kinds[contentTypeId ?? 0]
  if (kind) return `[${t(...kind)}]`
  // A text that the guide has typed has no type.
  return !contentTypeId || contentTypeId === phrase ? (contentKeyValue ?? '') : ''
}
