import { onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { call, rowWith, useTexts } from '@/api'
import { findGoods, goodsName, loadEmployee, type DeviceUser } from '@/backRoom'
import { useAttempt, useTyped } from '@/changes'
import { patch } from '@/common'
import { tellFailure } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { playSound, useCodes, type CodeAnswer } from '@/scan'
import { usePicks, type SelectRow } from '@/select'
import { pickedGoods } from './kept'
import {
  keepPeopleFor,
  lastPeople,
  nobody,
  rememberPeople,
  type MovePeople,
  type MoveType,
  type Person,
} from './people'
import { findMove, newestRecords, newRecord, personRequest, type Role, type SentMove } from './requests'
import { addRow, calculateQtyCount, changeCount, without, type MoveRow } from './rows'

/** The goods to be moved between front store and back room, until they are saved as a record. */
export function useMoves() {
  const t = useTexts('storeBackWarehouseManagementShopTools')
  const page = usePage()
  const device = shallowRef<DeviceUser>()
  const failed = shallowRef<unknown>()
  const moveType = ref<MoveType>(0)
  const people = reactive<MovePeople>({ sender: nobody, receiver: nobody, noticeUser: nobody, pickerStatus: 1 })
  const bills = shallowRef<MoveRow[]>([])
  const typed = useTyped({
    about: () => device.value && String(device.value.stockId),
    held: () =>
      bills.value.length ? { moveType: moveType.value, bills: bills.value, people: { ...people } } : undefined,
  })
  /** Entries of another window are added to those of this one. */
  function takeUp(entries?: Awaited<ReturnType<typeof typed.resume>>) {
    if (!entries) return
    moveType.value = entries.moveType
    bills.value = bills.value.reduce(addRow, entries.bills)
    patch(people, entries.people)
  }

  const creation = useAttempt<SentMove, { billCode: string }>({
    name: 'backRoomMove',
    find: (sent) => findMove(device.value!, sent),
    texts: { doing: ['executing', '处理中，请稍候'] },
  })

  // Goods that are entered after leaving the page belong to a new move. After a reload, the last move is still looked up.
  onScopeDispose(creation.forget)

  async function begin() {
    failed.value = undefined
    try {
      device.value = await withLoading(t('executing', '处理中，请稍候'), loadEmployee)
      keepPeopleFor(device.value)
      patch(people, lastPeople(moveType.value, device.value))
      void typed.resume().then(takeUp)
    } catch (error) {
      failed.value = error
      tellFailure(error)
    }
  }

  /** The message after a row's count has changed. A user may ask for more than there is, but gets a warning. */
  function answerFor(row: MoveRow): CodeAnswer {
    const count = calculateQtyCount(bills.value, row)
    const goods = { title: `${goodsName(row)} ${row.specValueName ?? ''}`, count }
    return moveType.value === 0 && count > row.actualQty
      ? { ...goods, sound: 'shortage', note: t('tooFewToMove', '商品可出库数量不足') }
      : { ...goods, sound: 'success', note: row.barcode }
  }

  function add(row: MoveRow) {
    bills.value = addRow(bills.value, row)
    return answerFor(row)
  }

  /** Codes from before the last reset no longer count. */
  let resetAt = 0
  let initialLoad: Promise<void>
  const codes = useCodes({
    storageName: 'backRoomMoves',
    endsWithWindow: true,
    // Pieces of the same goods are scanned one right after the other.
    antiRepeatWindow: 300,
    context: () => ({ status: people.pickerStatus, at: Date.now() }),
    async lookUp(code) {
      await initialLoad
      return device.value && (await findGoods({ stockId: device.value.stockId, BarCode: code })).items
    },
    take(items, code, { status, at }) {
      if (at < resetAt) return undefined
      if (!items) return { sound: 'error', title: t('deviceStillLoads', '本机信息还没有载入，请再扫一次'), note: code }
      // The code may be a second barcode of the goods, which their row doesn't have.
      const goods = rowWith(items, 'barcode', code) ?? items.at(0)
      if (!goods) return { sound: 'error', title: t('goodsNotFound', '没有找到该商品'), note: code }
      return add({ ...goods, status, count: 1 })
    },
  })

  /** Sets a person for one side. Nobody can be on both: if the person is on the other side already, this one stays empty. */
  function takePerson(role: Role, person: Person) {
    const other = role === 'sender' ? 'receiver' : 'sender'
    const isBoth = role !== 'noticeUser' && person.id === people[other].id
    if (isBoth)
      toast(
        role === 'sender'
          ? t('senderReceives', '送货人与领货人不能相同')
          : t('receiverSends', '领货人与送货人不能相同'),
      )
    people[role] = isBoth ? nobody : person
  }

  page.onShow(() => pickedGoods.take((row) => codes.tell(add(row))))
  const taker =
    (role: Role) =>
    ([row]: SelectRow[]) =>
      takePerson(role, { id: Number(role === 'noticeUser' ? row.userId : row.id), name: String(row.employeeName) })
  const { pick } = usePicks({ sender: taker('sender'), receiver: taker('receiver'), noticeUser: taker('noticeUser') })
  initialLoad = begin()

  /** Creates the record, or finds the one that an unanswered attempt has created. */
  async function create() {
    const earlierOutcome = await creation.settle()
    if (earlierOutcome === 'open') return undefined
    if (earlierOutcome !== 'missing') return { ...earlierOutcome.result, recorded: earlierOutcome.note.bills }
    const recorded = bills.value
    const makeNote = async (): Promise<SentMove> => ({
      moveType: moveType.value,
      senderId: people.sender.id,
      receiverId: people.receiver.id,
      bills: recorded,
      known: await newestRecords(device.value!, moveType.value),
    })
    const outcome = await creation.send(makeNote, async () => {
      const record = newRecord(moveType.value, device.value!, people, recorded)
      const answer = await call.post<{ billCode: string } | null>(
        'inventoryPort',
        'InvMoveRecordManagment/Create',
        record,
      )
      if (!answer?.billCode) throw new Error('a new record without a number')
      return answer
    })
    return outcome && { ...outcome.result, recorded }
  }

  return {
    t,
    device,
    failed,
    moveType,
    people,
    bills,
    codes,
    begin,

    clickRightChange() {
      moveType.value = moveType.value ? 0 : 1
      if (device.value) patch(people, lastPeople(moveType.value, device.value, people.noticeUser))
    },
    choosePerson: (role: Role) => device.value && pick(personRequest(role, device.value)),

    gotoChangePage() {
      const productCode = bills.value[bills.value.length - 1]?.productCode
      const params = encodeURIComponent(JSON.stringify({ productCode, statusPick: people.pickerStatus }))
      return page.stack.open(`/pages/inv/storeBackWarehouseManagement/changeDataPage?params=${params}`)
    },

    /** Adds an amount to a row's count, or subtracts it. Returns whether that was possible. */
    submitContData(row: MoveRow, amount: number) {
      const rows = changeCount(bills.value, row, amount)
      if (!rows) return false
      bills.value = rows
      const answer = answerFor(row)
      if (amount >= 0 && answer.sound === 'shortage') codes.tell(answer)
      else codes.clear()
      return true
    },

    conformData: codes.step(async () => {
      if (!bills.value.length) return
      const createdRecord = await create()
      if (!createdRecord) return
      rememberPeople(moveType.value, people)
      // Pieces that were scanned meanwhile still have to be recorded.
      bills.value = without(bills.value, createdRecord.recorded)
      codes.clear()
      playSound('created')
      await dialogs.alert({
        title: t('Tips', '提示'),
        content: `${t('moveRecorded', '已生成商品记录')}\n${createdRecord.billCode}`,
      })
    }),

    async resetData() {
      if (
        bills.value.length &&
        !(await dialogs.destroy(t('sureClearScanned', '清空已扫描的商品？'), t('clearAll', '清空')))
      )
        return
      resetAt = Date.now()
      creation.forget()
      bills.value = []
      moveType.value = 0
      codes.clear()
      await begin()
    },
  }
}
