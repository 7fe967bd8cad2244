import { FLOAT_CALC } from '@/common'
import { ensureTable, insert, remove, run, selectInformation, store, update, type Row } from '@/localdb'
import { quantityOf } from '../order'
import { codesIn } from './lines'
import { withDifference } from './recording'
import { joinSentSql } from './sentLines'
import { ready, settleOpen } from './submissionCopy'

/* Earlier counts that new ones must not be added to: how they are recognised, and removed from this device's lines. */

/** Notes that the pieces that exist only on this device belong to the present count. */
export async function notePresentCount(billCode: string, knownAt: number) {
  await ensureTable('stocktakingRound')
  await store([insert('stocktakingRound', { billCode, knownAt: String(knownAt) }, { replace: true })])
}

/** When the present count was last noted; 0 when it isn't known. */
export async function presentCountKnownAt(billCode: string) {
  const [row] = await selectInformation('stocktakingRound', { billCode })
  return Number(row?.knownAt ?? 0)
}

/**
 * Removes pieces that were already submitted from the lines outside zones. The lines themselves stay, and so do pieces
 * that were counted after the submission.
 */
export async function dropSubmitted(billCode: string) {
  await settleOpen(billCode)
  const sql =
    'SELECT line.DID, line.firstQty, line.invQty, line.productUniqueCode, before.taken, before.productUniqueCode AS takenCodes ' +
    `FROM stocktakingDetail AS line ${joinSentSql} WHERE line.billCode = ? AND line.locationCode = '' AND before.taken > 0`
  const [rows] = await run([{ sql, values: [billCode] }])
  const lines = rows as unknown as (Row<'stocktakingDetail'> & { taken: number; takenCodes: string })[]
  const changes = lines.map(({ DID, firstQty, invQty, productUniqueCode, taken, takenCodes }) => {
    const sentCodes = codesIn(takenCodes)
    const codes = codesIn(productUniqueCode).filter((code) => !sentCodes.includes(code))
    // A piece whose code wasn't submitted is new, even if it replaces a submitted piece.
    const quantities = withDifference(
      Math.max(FLOAT_CALC.subtract(Number(firstQty), taken), codes.length),
      quantityOf(invQty),
    )
    return update('stocktakingDetail', { ...quantities, productUniqueCode: codes }, { DID })
  })
  const place = { billCode, locationCode: '' }
  await store([
    ...changes,
    remove('stocktakingSentLine', place),
    remove('stocktakingSubmission', { billCode }),
    remove('stocktakingSubmitRecord', { billCode }),
  ])
}

/** Sets all lines of this device to 0, in its zones or outside them, including pieces that were never submitted. */
export async function clearLineCounts(billCode: string, { inZones }: { inZones: boolean }) {
  await ready()
  const difference = "CASE WHEN typeof(invQty) IN ('integer', 'real') THEN -invQty END"
  await store([
    {
      sql: `UPDATE stocktakingDetail SET firstQty = 0, firstDiffQty = ${difference}, productUniqueCode = '' WHERE billCode = ? AND locationCode ${inZones ? '<>' : '='} ''`,
      values: [billCode],
    },
    // The back end keeps the earlier zones until they are replaced.
    ...(inZones ? [] : [remove('stocktakingSentLine', { billCode, locationCode: '' })]),
    remove('stocktakingSubmissionLine', { billCode }),
    remove('stocktakingSubmission', { billCode }),
    remove('stocktakingSubmitRecord', { billCode }),
  ])
}
