import { call } from '@/api'
import { isSame, useAttempt, type Found } from '@/changes'
import { GET_DAY } from '@/common'
import { dialogs } from '@/platform'
import { kept } from '@/store'
import { useMachineTexts } from './field'

/** Goods that go from one stock of a house into another. */
interface Transfer {
  ouId: number
  outStockId: number
  inStockId: number
  goods: { skuId: number; qty: number }[]
}
/** One that was sent, and the bills that were there before. */
interface Sent extends Transfer {
  known: number[]
}

/** The bills of the last days from one stock of a house into another, the newest first. */
const transfersOf = async ({ ouId, outStockId, inStockId }: Transfer) =>
  (
    await call.post<{ pagedResultDtoList: { items: { id: number; createdBy?: string }[] } }>(
      'inventoryPort',
      'InvMoveInoutManagement/QueryMoveInoutData',
      {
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
      },
    )
  ).pagedResultDtoList.items

const linesOf = async (id: number) =>
  (
    await call.get<{ pagedResultDtoList: { items: { skuId: number; inQty: number }[] } }>(
      'inventoryPort',
      'InvMoveInoutManagement/GetDtlResult',
      { id, isMoveIn: true, skipCount: 0, maxResultCount: 9999 },
    )
  ).pagedResultDtoList.items

function piecesOf(goods: Transfer['goods']) {
  const pieces: Record<number, number> = {}
  for (const { skuId, qty } of goods) pieces[skuId] = (pieces[skuId] ?? 0) + Number(qty)
  return pieces
}

/**
 * Fills a machine, or takes goods back: what is done twice costs twice. Without an answer its bill is looked for, by who
 * has made it and by its goods: a colleague's may have as many pieces. Answers the bill's id; without one the user has
 * been told.
 */
export function useTransfer(name: string, doing: string) {
  const t = useMachineTexts()
  const transfer = useAttempt<Sent, number>({
    name,
    async find({ known, ...sent }): Promise<Found<number>> {
      const others = (await transfersOf(sent)).filter(({ id }) => !known.includes(id))
      for (const { id, createdBy } of others) {
        if (createdBy && createdBy !== kept.userName.get()) continue
        const lines = (await linesOf(id)).map(({ skuId, inQty: qty }) => ({ skuId, qty }))
        if (isSame(piecesOf(lines), piecesOf(sent.goods))) return { result: id }
      }
      return 'missing'
    },
    t,
    texts: { doing },
  })

  return async (sent: Transfer, work: () => Promise<unknown>) => {
    const earlier = await transfer.settle()
    if (earlier === 'open') return undefined
    if (earlier !== 'missing') {
      await dialogs.alert(t('earlierDone', '上一次操作没有收到回答，但已经完成。请核对后再操作。'))
      // Quantities that were changed since are still to be sent, and so are the next day's.
      return earlier.isRecent && isSame(piecesOf(earlier.note.goods), piecesOf(sent.goods)) ? earlier.result : undefined
    }
    const before = async () => ({ ...sent, known: (await transfersOf(sent)).map(({ id }) => id) })
    const made = await transfer.send(before, async () => {
      const id = Number(await work())
      // Without its number it may be there all the same, and is looked for.
      if (!id) throw new Error('a new transfer without a number')
      return id
    })
    return made?.result
  }
}
