import { computed, onScopeDispose, shallowRef } from 'vue'
import { showError } from '@/api'
import { deleteInformation, forgetTags, insertSql, selectInformation } from '@/localdb'
import type { RfidConfig } from '@/scan'

/** Tags are read in bursts: they are stored together, at this interval (ms). */
const pace = 300

/** The tags read for a bill and zone, each once. They stay on the device until the bill has them, or they are reset. */
export function useTags({ billType, billCode, locationCode = '' }: RfidConfig) {
  const rfidData = shallowRef<string[]>([])
  /** How many of them were there before this visit. */
  const earlierCount = shallowRef(0)
  const knownCodes = new Set<string>()
  /** Tags that the bill has taken, and may have removed again. They only count again once the reader starts over. */
  const handedOver = new Set<string>()
  let unsaved: string[] = []
  let timer: ReturnType<typeof setTimeout> | undefined
  let saving = Promise.resolve()

  async function loadData() {
    const rows = await selectInformation('productUniqueCodeRfid', { billType, billCode, locationCode })
    const codes = [...new Set(rows.map((row) => String(row.productUniqueCode)))].filter((code) => !knownCodes.has(code))
    codes.forEach((code) => knownCodes.add(code))
    earlierCount.value = codes.length
    rfidData.value = [...codes, ...rfidData.value]
  }

  /** Answers whether the tag is new. */
  function add(productUniqueCode: string) {
    if (knownCodes.has(productUniqueCode)) return false
    knownCodes.add(productUniqueCode)
    rfidData.value = [...rfidData.value, productUniqueCode]
    unsaved.push(productUniqueCode)
    timer ??= setTimeout(() => save().catch(showError), pace)
    return true
  }

  function save() {
    clearTimeout(timer)
    timer = undefined
    const work = saving.then(async () => {
      const codes = unsaved
      unsaved = []
      const row = { billType, billCode, locationCode, status: 1, skuId: 0 }
      try {
        await insertSql(
          'productUniqueCodeRfid',
          codes.map((productUniqueCode) => ({ ...row, productUniqueCode })),
        )
      } catch (error) {
        unsaved = [...codes, ...unsaved]
        throw error
      }
    })
    saving = work.catch(() => {})
    return work
  }

  /** These tags belong to the bill from now on. */
  async function handOver(codes: string[]) {
    for (const code of codes) handedOver.add(code)
    const stays = (code: string) => !handedOver.has(code)
    earlierCount.value = rfidData.value.slice(0, earlierCount.value).filter(stays).length
    rfidData.value = rfidData.value.filter(stays)
    await saving
    await forgetTags({ billType, billCode, locationCode }, codes)
  }

  /** The reader starts over: every tag that it reads now counts. */
  function begin() {
    for (const code of handedOver) knownCodes.delete(code)
    handedOver.clear()
  }

  /** Forgets the reads of the whole bill, in every zone. */
  async function reset() {
    unsaved = []
    await saving
    await deleteInformation('productUniqueCodeRfid', { billType, billCode })
    knownCodes.clear()
    handedOver.clear()
    rfidData.value = []
    earlierCount.value = 0
  }

  onScopeDispose(() => void save().catch(showError))
  return {
    rfidData,
    fresh: computed(() => rfidData.value.slice(earlierCount.value)),
    loadData,
    add,
    begin,
    save,
    handOver,
    reset,
  }
}
