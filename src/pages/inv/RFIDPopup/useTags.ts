import { computed, onScopeDispose, shallowRef } from 'vue'
import { showError } from '@/api'
import { deleteInformation, insertSql, selectInformation } from '@/localdb'
import type { RfidConfig } from '@/scan'

/** Reads come in a rush: they are stored together, so often (ms). */
const pace = 300

/** The tags read for a bill and zone, each once. They stay on the device until they are reset. */
export function useTags({ billType, billCode, locationCode = '' }: RfidConfig) {
  const rfidData = shallowRef<string[]>([])
  /** How many of them were there before this visit. */
  const stored = shallowRef(0)
  const known = new Set<string>()
  let unsaved: string[] = []
  let timer: ReturnType<typeof setTimeout> | undefined
  let saving = Promise.resolve()

  async function loadData() {
    const rows = await selectInformation('productUniqueCodeRfid', { billType, billCode, locationCode })
    const codes = [...new Set(rows.map((row) => String(row.productUniqueCode)))].filter((code) => !known.has(code))
    codes.forEach((code) => known.add(code))
    stored.value = codes.length
    rfidData.value = [...codes, ...rfidData.value]
  }

  /** Answers whether the tag is new. */
  function add(productUniqueCode: string) {
    if (known.has(productUniqueCode)) return false
    known.add(productUniqueCode)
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

  /** Forgets the reads of the whole bill, in every zone. */
  async function reset() {
    unsaved = []
    await saving
    await deleteInformation('productUniqueCodeRfid', { billType, billCode })
    known.clear()
    rfidData.value = []
    stored.value = 0
  }

  onScopeDispose(() => void save().catch(showError))
  return { rfidData, fresh: computed(() => rfidData.value.slice(stored.value)), loadData, add, save, reset }
}
