import { call, type Translate } from '@/api'
import type { PageOfRows } from '@/components'
import type { LoggedRecipient } from '@/guider'
import { itemName } from '@/massMessages'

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
    const { items, totalCount } = await askLog(skip, 50)
    const found = items.find((record) => record.id === id)
    if (found || !items.length || skip + items.length >= totalCount) return found
  }
}

const kinds = ['', 'Pic', 'Goods', 'Voucher', 'Special'] as const
/** A text is contained in the record itself. */
export function contentText({ contentTypeId, contentKeyValue }: MassRecord, t: Translate) {
  const kind = kinds[contentTypeId ?? 0]
  return kind ? `[${t(...itemName({ kind }))}]` : (contentKeyValue ?? '')
}
