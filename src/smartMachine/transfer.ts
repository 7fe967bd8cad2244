import { call, rowsFrom, type Text } from '@/api'
import { isSame, useAttempt, type Found } from '@/changes'
import { GET_DAY } from '@/common'
import { kept } from '@/store'
import { useMachineTexts } from './house'

/** Goods that are moved from one stock of a house to another. */
interface Transfer {
  ouId: number
  outStockId: number
  inStockId: number
  goods: { skuId: number; qty: number }[]
}
/** A transfer that was sent, and the bills that existed before. */
interface Sent extends Transfer {
  known: number[]
}

/** The recent bills from one stock of a house to another, newest first. */
const transfersOf = async ({ ouId, outStockId, inStockId }: Transfer) =>
  rowsFrom<{ id: number; createdBy?: string }>(
    await call.post('inventoryPort', 'InvMoveInoutManagement/QueryMoveInoutData', {
      routeName: 'transferOutOfStock',
      businessStatus: [4],
      isInType: true,
      outOuId: [ouId],
      inOuId: [ouId],
      outStockId: [outStockId],
      inStockId: [inStockId],
      outDateStart: GET_DAY(-6, 'begin'),
      outDateEnd: GET_DAY(1, 'end'),
      skipCount: 0,
      maxResultCount: 25,
    }),
  )

const linesOf = async (id: number) =>
  rowsFrom<{ skuId: number; inQty: number }>(
    await call.get('inventoryPort', 'InvMoveInoutManagement/GetDtlResult', {
      id,
      isMoveIn: true,
      skipCount: 0,
      maxResultCount: 9999,
    }),
  )

function piecesOf(goods: Transfer['goods']) {
  const pieces: Record<number, number> = {}
  for (const { skuId, qty } of goods) pieces[skuId] = (pieces[skuId] ?? 0) + Number(qty)
  return pieces
}

/**
 * Fills a machine, or returns goods, exactly once. After no answer it looks for the bill by its author and its goods, since a
 * colleague's may have the same number of pieces. Returns the bill's id; without one the user has been informed.
 */
export function useTransfer(name: string, doing: Text) {
  const t = useMachineTexts()
  const transfer = useAttempt<Sent, number>({
    name,
    async find({ known, ...sentTransfer }): Promise<Found<number>> {
      const newBills = (await transfersOf(sentTransfer)).filter(({ id }) => !known.includes(id))
      for (const { id, createdBy } of newBills) {
        if (createdBy && createdBy !== kept.userName.get()) continue
        const lines = (await linesOf(id)).map(({ skuId, inQty: qty }) => ({ skuId, qty }))
        if (isSame(piecesOf(lines), piecesOf(sentTransfer.goods))) return { result: id }
      }
      return 'missing'
    },
    t,
    texts: { doing },
  })

  return async (newTransfer: Transfer, work: () => Promise<unknown>) => {
    const makeNote = async () => ({ ...newTransfer, known: (await transfersOf(newTransfer)).map(({ id }) => id) })
    const create = async () => {
      const id = Number(await work())
      // Without an id it may have been created all the same, so it is looked for.
      if (!id) throw new Error('a new transfer without a number')
      return id
    }
    // Quantities that were changed since then still have to be sent, and so does a new transfer on the next day.
    const outcome = await transfer.run(
      makeNote,
      create,
      ({ isRecent, note }) => isRecent && isSame(piecesOf(note.goods), piecesOf(newTransfer.goods)),
    )
    return outcome?.result
  }
}
