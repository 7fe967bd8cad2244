import { call } from '@/api'
import { chainDocuments, withId } from '@/chain'
import { dateText, filled, type DateValue, pick } from '@/common'
import { requireRecord } from '@/components'
import type { RecordKind } from '@/records'
import { kept } from '@/store'
import { stages, billTypeText, type StageName } from './stages'

export interface Position {
  itemValue: number | string
  itemName: string
}

export interface Attachment {
  fileName: string
  fileUrl: string
  attachmentType: number
  remark: string
}

/** The shop, and what is renovated there. The later documents copy this from the application. */
export interface Context {
  ouId: number | ''
  ouName: string
  shopId: number | ''
  shopName: string
  billType: number
  adAreaId: number | string
  adAreaName: string
  shopArea: number | string
  shopAddress: string
  renovationCauseName: string
  /** "1:整店,3:橱窗" */
  renovationPosition: string
}

/** A document of any stage, with the names that its pages and the gateway use. */
export interface Renovation extends Context {
  id: number
  billCode: string
  status: number
  businessStatus: number
  renovationPositionName: string
  billTypeName: string
  decorationType: string
  remark: string
  /** The reason for which a reviewer has refused the document. */
  checkNote?: string
  attachments: Attachment[]
  renovationCause: number | string
  positions: Position[]
  manager: string
  phone: string
  mobile: string
  reportId: number
  planId: number
  startTime: DateValue | ''
  shelfTime: DateValue | ''
}

/** Each entry is its number, a colon and its name, which may hold digits and colons of its own. */
export const positionsOf = (text?: string | null): Position[] =>
  (text ?? '').split(/,(?=\d+:)/).flatMap((entry) => {
    const [, itemValue, itemName] = /^(\d+):(.*)$/s.exec(entry) ?? []
    return itemValue ? [{ itemValue: Number(itemValue), itemName }] : []
  })
export const namesOf = (positions: Position[]) => positions.map(({ itemName }) => itemName).join(',')
const textOf = (positions: Position[]) =>
  positions.map(({ itemValue, itemName }) => `${itemValue}:${itemName}`).join(',')

const contextFields = [
  'ouId',
  'ouName',
  'shopId',
  'shopName',
  'billType',
  'adAreaId',
  'adAreaName',
  'shopArea',
  'shopAddress',
  'renovationCauseName',
  'renovationPosition',
] as const
/** The fields that one page hands to the next. */
export const contextOf = (record: Partial<Context>) => pick(record, contextFields) as unknown as Context

const noContext: Context = {
  ouId: '',
  ouName: '',
  shopId: '',
  shopName: '',
  billType: 1,
  adAreaId: '',
  adAreaName: '',
  shopArea: '',
  shopAddress: '',
  renovationCauseName: '',
  renovationPosition: '',
}

function completeRecord(fields: Partial<Renovation>, positions = positionsOf(fields.renovationPosition)): Renovation {
  const billType = Number(fields.billType ?? 1)
  return {
    ...noContext,
    id: 0,
    billCode: '',
    status: 0,
    businessStatus: 0,
    remark: '',
    attachments: [],
    renovationCause: '',
    manager: '',
    phone: '',
    mobile: '',
    reportId: 0,
    planId: 0,
    startTime: '',
    shelfTime: '',
    ...filled(fields),
    billType,
    billTypeName: billTypeText(billType)[1],
    decorationType: billTypeText(billType)[1],
    positions,
    renovationPosition: textOf(positions),
    renovationPositionName: namesOf(positions),
  }
}

interface Detail {
  basPreShopAttachments?: Attachment[] | null
  positions?: Position[] | null
  [header: string]: unknown
}

/** A document as the gateway returns it. Only an application has the shop's data. */
export async function detailOf(stage: StageName, id: number) {
  const { document, path, noun } = stages[stage]
  const { data } = await chainDocuments(document).get<Detail>(withId(`${path}/getRenovation${noun}Detail`, id))
  return {
    ...requireRecord(data[`basShopRenovation${noun}`] as Partial<Renovation> | null),
    attachments: data.basPreShopAttachments ?? [],
    ...(data.positions && { positions: data.positions }),
  }
}

async function applicationOf(stage: StageName, record: Partial<Renovation>): Promise<Partial<Renovation>> {
  if (stage === 'apply') return record
  const previousStage = stage === 'plan' ? 'apply' : 'plan'
  return applicationOf(previousStage, await detailOf(previousStage, record[stages[stage].source!]!))
}

/**
 * Adds the number of the cause. A stored application has only the cause's name, and without the number the next save would
 * remove the cause.
 */
async function withCause(record: Renovation): Promise<Renovation> {
  if (record.renovationCause !== '' || !record.renovationCauseName) return record
  const causes = await call.get<{ itemName: string; itemValue: number }[] | null>(
    'basicPort',
    'DataDictionary/GetDictItem',
    { DictName: 'renovateReason', SkipCount: 0, MaxResultCount: 100 },
  )
  return {
    ...record,
    renovationCause: causes?.find(({ itemName }) => itemName === record.renovationCauseName)?.itemValue ?? '',
  }
}

/** The chosen day, whatever the device's time zone. */
const asDay = (value: DateValue | '') => (value ? `${dateText(value, 'Y-m-d')}T00:00:00.000Z` : null)

function bodyOf(stage: StageName, record: Renovation, isNew: boolean) {
  const { shared, added, edited } = stages[stage].fields
  const values: Record<string, unknown> = {
    ...record,
    shopArea: record.shopArea && Number(record.shopArea),
    startTime: asDay(record.startTime),
    shelfTime: asDay(record.shelfTime),
  }
  return Object.fromEntries([...shared, ...(isNew ? added : edited)].map((field) => [field, values[field]]))
}

/**
 * How the documents of a stage are loaded and saved. `given` has the shop's data: it is the document from which a new one is
 * created, or the row that was tapped.
 */
export function renovationKind(
  stage: StageName,
  isNew: boolean,
  given: Partial<Renovation> | undefined,
): Omit<RecordKind<Renovation>, 'rows'> {
  const { document, path, noun, source } = stages[stage]
  const gateway = chainDocuments(document)
  let context = given && contextOf(given)
  return {
    blank: () => completeRecord({ ...context, ...(source && { [source]: given?.id }) }),
    async load(id) {
      const detail = await detailOf(stage, id)
      if (stage === 'apply') return completeRecord(detail, detail.positions ?? [])
      // If the page was opened by its address alone, the shop's data have to be loaded.
      if (!context?.shopName) {
        const application = await applicationOf(stage, detail)
        context = contextOf(completeRecord(application, application.positions ?? []))
      }
      return completeRecord({
        ...context,
        ...filled(detail),
        ...(context.renovationPosition && { renovationPosition: context.renovationPosition }),
        id,
      })
    },
    create: async (record) =>
      (await gateway.post<{ id: number }>(`${path}/addRenovation${noun}`, bodyOf(stage, record, isNew))).data,
    update: async (record) =>
      gateway.put(
        withId(`${path}/modifyRenovation${noun}`, record.id),
        bodyOf(stage, stage === 'apply' ? await withCause(record) : record, isNew),
      ),
    /**
     * The user's own documents for this shop, which can have only one plan and one acceptance. Several people may share a
     * shop's account.
     */
    async alike({ shopId, billType, ...record }) {
      const query = {
        shopIds: [shopId],
        billTypes: [billType],
        creatorIds: [Number(kept.userId.get())],
        pageRequest: { page: 1, size: 100 },
      }
      const { data } = await gateway.post<{ data?: (Partial<Context> & { id: number })[] | null }>(
        `${path}/queryRenovation${noun}`,
        query,
      )
      const addressAndCause = ({ shopAddress, renovationCauseName }: Partial<Context>) =>
        [shopAddress, renovationCauseName].join('\n')
      return (data?.data ?? [])
        .filter((other) => stage !== 'apply' || addressAndCause(other) === addressAndCause(record))
        .map(({ id }) => id)
    },
    remove: ({ id }) => gateway.delete(`/auditShopRenovation${noun}/aud/delete`, { billCode: id }),
  }
}
