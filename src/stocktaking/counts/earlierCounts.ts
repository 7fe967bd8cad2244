import { remove, run, store, update, type Row } from '@/localdb'
import { quantityOf } from '../order'
import { codesIn } from './lines'
import { withDifference } from './recording'
import { joinSent } from './sentLines'
import { ready, settleOpen } from './submissionCopy'

/* Counts that new ones must not be added to, taken out of this device's lines. */

/** Takes pieces that were submitted before off the lines outside zones. Pieces counted since stay, and so do the goods. */
export async function dropSubmitted(billCode: string) {
  await settleOpen(billCode)
  const sql =
    'SELECT line.DID, line.firstQty, line.invQty, line.productUniqueCode, before.taken, before.productUniqueCode AS takenCodes ' +
    `FROM stocktakingDetail AS line ${joinSent} WHERE line.billCode = ? AND line.locationCode = '' AND before.taken > 0`
  const [rows] = await run([{ sql, values: [billCode] }])
  const lines = rows as unknown as (Row<'stocktakingDetail'> & { taken: number; takenCodes: string })[]
  const changes = lines.map(({ DID, firstQty, invQty, productUniqueCode, taken, takenCodes }) => {
    const gone = codesIn(takenCodes)
    const codes = codesIn(productUniqueCode).filter((code) => !gone.includes(code))
    // A coat that came for another one is new.
    const counted = withDifference(Math.max(Number(firstQty) - taken, codes.length), quantityOf(invQty))
    return update('stocktakingDetail', { ...counted, productUniqueCode: codes }, { DID })
  })
  const place = { billCode, locationCode: '' }
  await store([
    ...changes,
    remove('stocktakingSentLine', place),
    remove('stocktakingSubmission', { billCode }),
    remove('stocktakingSubmitRecord', { billCode }),
  ])
}

/** All lines of this device's zones begin at 0. */
export async function emptyZones(billCode: string) {
  await ready()
  const difference = "CASE WHEN typeof(invQty) IN ('integer', 'real') THEN -invQty END"
  await store([
    {
      sql: `UPDATE stocktakingDetail SET firstQty = 0, firstDiffQty = ${difference}, productUniqueCode = '' WHERE billCode = ? AND locationCode <> ''`,
      values: [billCode],
    },
    remove('stocktakingSubmissionLine', { billCode }),
    remove('stocktakingSubmission', { billCode }),
    remove('stocktakingSubmitRecord', { billCode }),
  ])
}
