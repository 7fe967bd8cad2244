import { FLOAT_CALC } from '@/common'
import type { KeptSubmission, SentLine } from '../counts/submissionCopy'
import { lineOf, zoneCode, type OrderHeader } from '../order'

export const overwrite = 0
export const append = 1
export type SubmitType = typeof overwrite | typeof append

/** The fields that all pages of a submission share. They are kept on the device until the last page is taken. */
export interface SubmissionRequest {
  header: OrderHeader
  submitType: SubmitType
  /** When it began, which identifies its pages on the back end. */
  sign: number
  /** Empty when the lines outside zones are sent. */
  zones: string[]
  /** The user who sends it, and the device. */
  userName: string
  device: string
}

export const requestOf = ({ request }: KeptSubmission) => JSON.parse(request) as SubmissionRequest

/** The fields that a zone's lines carry once they are sent. */
export const lockOf = ({ userName, sign }: SubmissionRequest) => ({
  firstLockingStatus: 1,
  firstLockingPersonnel: userName,
  firstLockingTime: new Date(sign).toISOString(),
})

/**
 * A line as it is sent. When counts are added, it has only the pieces that the back end hasn't accepted yet. New codes
 * aren't part of its quantity, because the back end adds a piece for each of them.
 */
function lineToSend({ taken, takenCodes, ...row }: SentLine, submitType: SubmitType) {
  const line = lineOf(row)
  if (submitType === overwrite) return line
  const acceptedCodes = takenCodes.split(',')
  const productUniqueCode = line.productUniqueCode.filter((code) => !acceptedCodes.includes(code))
  const newQty = FLOAT_CALC.subtract(Number(line.firstQty), taken)
  return { ...line, productUniqueCode, firstQty: Math.max(newQty - productUniqueCode.length, 0) }
}

/** One page as the back end takes it. The same request and lines always make the same page. */
export function pageBody(request: SubmissionRequest, keptLines: SentLine[], currentPage: number, pages: number) {
  const { header, submitType, sign, zones, device } = request
  const byZones = zones.length > 0
  const lines = keptLines.map((line) => lineToSend(line, submitType))
  const placeOf = (line: { locationCode: string }) =>
    byZones ? { locationCode: zoneCode(line.locationCode, device) } : {}
  const codes = lines.flatMap((line) =>
    line.productUniqueCode.map((productUniqueCode) => ({
      ouId: header.ouId,
      stockcountOrderId: header.id,
      skuId: line.skuId,
      productUniqueCode,
      productUniqueCodeSecond: '',
      ...placeOf(line),
    })),
  )
  const rows = lines.map((line) => {
    const { groupId: _group, id: _id, storedBatchNo: _stored, ...sent } = line
    return { ...sent, ...(byZones && { ...placeOf(line), zoningName: line.locationCode, ...lockOf(request) }) }
  })
  return {
    ...header,
    overwriteOrAppend: submitType,
    isDeleteDtlBySku: submitType === overwrite,
    requestSign: sign,
    isUpdateByZoning: byZones,
    pages,
    currentPage,
    ...(byZones && { isUpdateDeleteLocationCode: zones.map((zone) => zoneCode(zone, device)) }),
    dtlCreateDtoList: byZones ? [] : rows,
    uniqueCreateList: byZones ? [] : codes,
    zoningCreateDtoList: byZones ? rows : [],
    zoningUniqueCreateList: byZones ? codes : [],
  }
}
