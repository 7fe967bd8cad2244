import type { Translate } from '@/api'
import type { ChainRight } from '@/chain'
import { faultsOf, type Fault, type RecordRow } from '@/records'
import { positionsOf, type Renovation } from './renovation'
import { stages, type Check, type PhotoCard, type StageName } from './stages'

/** Whether a file belongs on this card. The group is the first part of its name; the rest can be anything. */
export const isPhotoOf =
  ({ type, group }: PhotoCard) =>
  ({ attachmentType, fileName }: { attachmentType: number; fileName: string }) =>
    Number(attachmentType) === type && (!group || fileName.startsWith(`${group}__,`))

/** The photo of the wall behind the till is required where position 1 is renovated, and in a new shop without named positions. */
export const needsWallPhoto = ({ renovationPosition, billType }: Renovation) =>
  renovationPosition ? positionsOf(renovationPosition).some(({ itemValue }) => Number(itemValue) === 1) : billType === 1

export const needsArea = ({ billType, renovationPositionName }: Renovation) =>
  billType === 1 || renovationPositionName.includes('整店')

const mobilePattern = /^1[3-9]\d{9}$/
/** The phone numbers that are wrong. They are checked when their field loses the focus, and don't prevent saving. */
export const contactFaults = (record: Renovation, t: Translate): Fault[] =>
  (['phone', 'mobile'] as const)
    .filter((field) => record[field] && !mobilePattern.test(record[field]))
    .map((field) => ({ field, text: t('wrongMobile', '请输入正确的手机号') }))

interface Step {
  stage: StageName
  purpose: 'save' | 'send'
  isNew: boolean
  /** The document has to be saved before it can be sent. */
  isUnsaved: boolean
  lacks: (right: ChainRight) => string | undefined
  rows: RecordRow<Renovation>[]
}

/** The first problem found, in the order in which the stage checks. */
export function renovationFaults(
  record: Renovation,
  t: Translate,
  { stage, purpose, isNew, isUnsaved, lacks, rows }: Step,
): Fault[] {
  const { checks, unsaved } = stages[stage]
  const faultIf = (field: string, text: string | false | undefined): Fault[] => (text ? [{ field, text }] : [])
  const lacksPhoto = (card: PhotoCard) => !record.attachments.some(isPhotoOf(card))
  const facadeCard = stages.acceptance.cards(isNew).find(({ group, type }) => group === 'acceptance' && type === 1)!
  const wallCard = { group: 'acceptance', type: 2, title: '', titleLang: '' }
  const faultsByCheck: Record<Check, () => Fault[]> = {
    // The right to create a document is enough to correct it until the user leaves its page.
    right: () => faultIf('', lacks(purpose === 'send' ? 'Send' : isNew ? 'Create' : 'Update')),
    saved: () => faultIf('', isNew && isUnsaved && t(...unsaved)),
    area: () =>
      faultIf(
        'adAreaId',
        needsArea(record) &&
          !record.adAreaId &&
          (isNew ? t('areaMissing', '请填写行政地区') : t('areaStillMissing', '请上填写行政地区')),
      ),
    photo: () => faultIf('attachments', !record.attachments.length && t('shopPhotoMissing', '请上传装修前店铺照片')),
    facade: () =>
      faultIf(
        'attachments',
        lacksPhoto(facadeCard) && t('facadePhotoMissing', '请上传{0}图片', t(facadeCard.titleLang, facadeCard.title)),
      ),
    wall: () =>
      faultIf(
        'attachments',
        needsWallPhoto(record) &&
          lacksPhoto(wallCard) &&
          (isNew
            ? t('wallPhotoMissing', '请上传店内收银台背景墙图片')
            : t('wallPhotoStillMissing', '请上传店内收银背景墙图片')),
      ),
    fields: () => faultsOf(rows, record, t),
  }
  for (const check of checks[purpose]) {
    const faults = faultsByCheck[check]()
    if (faults.length) return faults
  }
  return []
}
