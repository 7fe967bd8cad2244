import type { Translate } from '@/api'
import { useAttempt, type Found } from '@/changes'
import { dialogs } from '@/platform'
import { haveAllCodes, contentsOf, haveSameCodes, isSealed, piecesIn, type BoxLine, type PickUpOrder } from './packing'
import { findBox, linesIn } from './requests'

/** A box on its way to be sealed, with what was packed into it here. */
export interface Sealing {
  boxCode: string
  packed: BoxLine[]
}
/**
 * Whose pieces a box was sealed with. "same": the same goods and quantities, but perhaps packed by a colleague, in another
 * carton with this label.
 */
type Sealed = 'ours' | 'same' | 'theirs'

/** Seals boxes, and finds out who has sealed one: this device, even if the answer was lost, or a colleague. */
export function useSealing(order: () => PickUpOrder | undefined, t: Translate) {
  /** A refused box may have been sealed before, or on another device. */
  async function findSealed({ boxCode, packed }: Sealing): Promise<Found<Sealed>> {
    const { id } = order()!
    const box = await findBox(id, boxCode)
    if (!isSealed(box)) return 'missing'
    const lines = await linesIn(id, box!)
    if (contentsOf(lines) !== contentsOf(packed)) return { result: 'theirs' }
    if (!haveAllCodes(packed) || !haveAllCodes(lines)) return { result: 'same' }
    return { result: haveSameCodes(lines, packed) ? 'ours' : 'theirs' }
  }
  /** The attempt lives as long as the open box does. */
  const sealing = useAttempt<Sealing, Sealed>({
    name: () => `seal:${order()?.billCode.toUpperCase()}`,
    find: findSealed,
    refusesTwins: true,
    outlivesSignIn: true,
    t,
  })

  /** Asks the clerk, who alone can see how many cartons there are. Going back decides nothing. */
  async function isOnlyBox(boxCode: string) {
    return dialogs.choose({
      title: t('isItTheSameBox', '是同一箱吗？'),
      content: t('sameBoxSealed', '箱 {0} 已经封箱，里面的商品和您装的一样。同事可能用同一箱号装了另一箱。', boxCode),
      confirmText: t('onlyThisBox', '只有这一箱'),
      cancelText: t('anotherBoxToo', '还有另一箱'),
    })
  }

  const tellSealed = ({ boxCode, packed }: Sealing) =>
    dialogs.alert(
      t(
        'boxSealedElsewhere',
        '箱 {0} 已在另一台设备上封箱，本机装入的 {1} 件没有计入，需要重新装箱。',
        boxCode,
        piecesIn(packed),
      ),
    )

  /** Whether a sealed box holds what was packed here. If this device never sent the box, somebody else has sealed it. */
  async function isSealedHere(ownBox: Sealing) {
    if (sealing.last()?.note.boxCode !== ownBox.boxCode) return false
    const found = await findSealed(ownBox)
    if (typeof found !== 'object') return false
    return found.result === 'same' ? (await isOnlyBox(ownBox.boxCode)) === true : found.result === 'ours'
  }

  return { sealing, findSealed, isOnlyBox, tellSealed, isSealedHere }
}
