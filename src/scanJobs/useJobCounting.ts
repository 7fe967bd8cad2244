import { computed, ref, watch } from 'vue'
import { useBillTexts } from '@/bills/texts'
import { isRefusal } from '@/changes'
import { countedScans, DbError, selectInformation, shortPatience } from '@/localdb'
import { device, whenIdle } from '@/platform'
import {
  mayBeUnique,
  readCode,
  refusal,
  useCodes,
  useScanCode,
  type CodeAnswer,
  type CodeRules,
  type Scan,
} from '@/scan'
import { kept } from '@/store'
import type { ScanLine } from './kind'
import { looseIn, nameOf } from './lines'
import { warehouseOf } from './warehouseOf'
import type { ScanJob } from './scanJob'

interface Found {
  /** The lines that a code may count for. */
  lines: ScanLine[]
  /** The code, when it is that of a single piece. */
  piece?: string
  /** The batch that the label names. */
  batchNo?: string
  /** Only the unique codes of single pieces count. */
  needsPiece?: boolean
  /** The bill has this piece already. */
  isReceived?: boolean
}

const normalize = (text: string) => text.trim().toLowerCase()
/** For requests whose answer a count can do without. */
const briefly = { quiet: true, timeout: shortPatience }
/** A line without a batch takes any batch. */
const fits = (line: ScanLine, batchNo?: string) => !batchNo || !line.batchNo || line.batchNo === batchNo

/** Turns a scanned code into one piece more or less in the job. */
export function useJobCounting(job: ScanJob) {
  const t = useBillTexts()
  const isAntiScan = ref(false)
  const activeLineKey = ref('')
  const scanCode = useScanCode()

  const linesByBarcode = computed(() => {
    const lines = new Map<string, ScanLine[]>()
    for (const line of job.lines.value) {
      const code = normalize(line.barCode)
      const others = lines.get(code)
      if (others) others.push(line)
      else if (code) lines.set(code, [line])
    }
    return lines
  })
  // Sorts thousands of lines in advance, or the first code would have to wait for it.
  watch(job.lines, () => whenIdle(() => void linesByBarcode.value, 1000), { immediate: true })

  const { codeRules } = job
  const hasBatches = ref(false)
  void codeRules().then(
    (rules) => (hasBatches.value = rules.hasBatches),
    () => {},
  )

  /** The request that looks up a code, wherever its piece is. */
  const anywhere = (skuCode: string) => ({
    skuCode,
    outOuId: Number(kept.ouId.get()) || 0,
    inventoryStatus: [1, 2, 3, 4],
  })

  /** Looks up codes that don't reveal their goods: those of single pieces, and the maker's own barcodes. */
  async function findListed(
    code: string,
    { uniqueMode }: CodeRules,
    options?: Parameters<typeof scanCode>[1],
  ): Promise<Found> {
    const [pieceRecord] = await selectInformation('uniqueRecord', [
      { key: 'productUniqueCode', value: code, collateNocase: true },
    ])
    const { skuId, batchNo, productUniqueCode, uniqueMgt } = pieceRecord
      ? { ...pieceRecord, batchNo: '', uniqueMgt: true }
      : ((await scanCode(anywhere(code), options)) ?? {})
    const lines = job.lines.value.filter((line) => line.skuId === skuId && fits(line, batchNo))
    const piece = productUniqueCode || undefined
    return { lines, piece, batchNo, needsPiece: !piece && (uniqueMgt || lines[0]?.uniqueMgt) && uniqueMode === 'whole' }
  }

  /** Between the shelves there is often no answer. After a missing one, the next pieces don't wait. */
  let silentUntil = 0
  const noteSilence = (error: unknown) => {
    if (!isRefusal(error)) silentUntil = Date.now() + 60_000
  }

  /** Whether the bill has this piece already. Without an answer, the booking will tell. */
  const isReceived = async ({ lines, piece }: Found) => {
    const { closes } = job.kind
    const codes = job.received.value !== 0 && lines[0] && closes?.codes(job.bill.id, lines[0].barCode, shortPatience)
    return !!codes && (await codes.catch(noteSilence))?.has(piece!)
  }

  /** Checks the piece, too: one that isn't in the warehouse would keep the whole bill from being booked. */
  async function lookUp(code: string, isReverse: boolean): Promise<Found> {
    const found = await find(code)
    const { kind, bill } = job
    if (!found.piece || isReverse || !device.online || Date.now() < silentUntil) return found
    if (await isReceived(found)) return { ...found, isReceived: true }
    if (!kind.goesOut) return found
    const { stockId } = warehouseOf(bill)
    try {
      const outOuId = Number(kept.ouId.get()) || 0
      await scanCode({ skuCode: found.piece, outOuId, inventoryStatus: [2], ...(stockId && { stockId }) }, briefly)
    } catch (error) {
      // If the check gets no answer, the booking will tell.
      if (isRefusal(error)) throw error
      noteSilence(error)
    }
    return found
  }

  /** Labels of goods without unique codes, which needn't be looked up again. */
  const uncoded = new Set<string>()

  /** If the service marks none of its lines, the master data of the goods says whether each piece has a unique code. */
  async function isCoded({ uniqueMgt, barCode: skuCode }: ScanLine) {
    const isTold = job.lines.value.some((line) => line.uniqueMgt)
    if (isTold ? !uniqueMgt : uncoded.has(skuCode) || !device.online || Date.now() < silentUntil) return false
    if ((await codeRules()).uniqueMode !== 'whole') return false
    if (isTold) return true
    const isMarked = !!(await scanCode(anywhere(skuCode), briefly).catch(noteSilence))?.uniqueMgt
    if (!isMarked && Date.now() >= silentUntil) uncoded.add(skuCode)
    return isMarked
  }

  async function find(code: string): Promise<Found> {
    await job.loaded()
    const lines = linesByBarcode.value.get(normalize(code))
    if (lines) return { lines, needsPiece: await isCoded(lines[0]) }
    const rules = await codeRules()
    // A label with its batch may be as long as the code of a piece.
    for (const isUniqueListed of new Set([rules.isUniqueListed, false, true])) {
      const { barcode, productUniqueCode, batchNo } = readCode(
        code,
        { ...rules, isUniqueListed },
        { hasUnique: true, batchConfig: true },
      )
      const fitting = (linesByBarcode.value.get(normalize(barcode)) ?? []).filter((line) => fits(line, batchNo))
      if (fitting.length) return { lines: fitting, piece: productUniqueCode || undefined, batchNo }
    }
    if (rules.isUniqueListed && mayBeUnique(code, rules, true)) return findListed(code, rules)
    const unknown: Found = { lines: [] }
    if (!device.online) return unknown
    // The time limit is short, because the next pieces wait.
    return findListed(code, rules, briefly).catch((error) => {
      if (isRefusal(error)) return unknown
      throw error
    })
  }

  const pieceCounted = () => t('pieceCounted', '这一件已经扫过，没有再次计入')
  const notThere = () => t('The_scan_failed_the_detail_does_not_exist', '反扫描失败，当前明细不存在！')

  /** The line that gets or loses the piece, or why there is none. */
  function lineFor({ lines, piece, batchNo, needsPiece, isReceived }: Found, isReverse: boolean): ScanLine | string {
    const holder = piece && lines.find((line) => job.codesOf(line).includes(piece))
    if (isReverse) {
      if (piece) return holder || notThere()
      const countedLines = lines.filter(job.countOf)
      // Only a piece without a code of its own can be taken off here. For the others that code must be scanned.
      return (
        countedLines.filter((line) => looseIn(job.partsOf(line), { batchNo })).pop() ??
        (countedLines.length ? t('scanPieceOut', '请扫描要减去的那一件的唯一码') : notThere())
      )
    }
    if (!lines.length) return t('SCAN_ERR_DETAIL_NULL', '扫描失败，当前明细不存在！')
    if (needsPiece) return t('tabrkthRecheckDesc6', '启用唯一码的商品只能扫描唯一码')
    if (holder || isReceived) return pieceCounted()
    const openLines = lines.filter((line) => job.countOf(line) < job.wantedOf(line))
    return openLines.find((line) => line.batchNo === batchNo) ?? openLines[0] ?? t(...job.kind.tooMany)
  }

  const codesName = job.codesName
  const storedScans = countedScans(codesName)

  async function take(found: Found, code: string, isReverse: boolean, { at }: Scan): Promise<CodeAnswer> {
    await job.loaded()
    if (!job.isReady.value) return refusal(t('linesMissing', '单据明细没有加载完整，不能扫描'), code)
    let line: ScanLine | string
    try {
      await job.catchUp()
      line = lineFor(found, isReverse)
      if (typeof line === 'string') return { ...refusal(line, code), isCounted: line === pieceCounted() }
      await job.change(line, isReverse ? -1 : 1, {
        code: found.piece,
        batchNo: found.batchNo,
        scan: { page: codesName, code, at },
      })
    } catch (error) {
      if (error instanceof DbError) return refusal(error.message, code)
      throw error
    }
    const count = job.countOf(line)
    activeLineKey.value = count ? line.key : ''
    return { sound: 'success', title: nameOf(line), note: isReverse ? t('justRemoved', '已减去一件') : code, count }
  }

  return {
    isAntiScan,
    activeLineKey,
    /** Whether the goods have batches that their bill doesn't name. */
    needsBatch: (line: ScanLine) => hasBatches.value && line.lotMgt && !line.batchNo,
    codes: useCodes<Found, boolean>({
      // Pieces of the same goods are scanned one right after the other.
      antiRepeatWindow: 300,
      storageName: codesName,
      counts: {
        ...storedScans,
        written: job.written,
        async includes(scan) {
          // Loading the job first writes the counts that a reload has cut off.
          await job.loaded()
          return storedScans.includes(scan)
        },
      },
      context: () => isAntiScan.value,
      lookUp,
      take,
    }),
  }
}
