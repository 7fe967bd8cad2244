import { computed, ref, shallowRef, watch } from 'vue'
import { ReportedError, ServerError, showError } from '@/api'
import { scanPageOf } from '@/bills/goods'
import { type BatchAnswer, selectBatch } from '@/bills/questions'
import { useBillTexts } from '@/bills/texts'
import { isRefusal } from '@/changes'
import { loadOnce, FLOAT_CALC, NUM_FORMATTER } from '@/common'
import { countedScans, DbError, reportDbError } from '@/localdb'
import { events, usePage, withLoading } from '@/platform'
import { isCutOff, readRules, useLastAnswer, useScanner, type CodeRules, type Scan } from '@/scan'
import { batchRequest, newBatchRequest, withBatches } from './batches'
import { loadRules } from './loadRules'
import { removeUnit, tooMany, totalOf, type Line, type Sku, type Unit } from './lines'
import { usePreferences } from './preferences'
import { Refusal } from './refusal'
import { readRequest } from './request'
import { useSheetCounting } from './useSheetCounting'
import { useHandBack } from './useHandBack'
import { useOpener } from './useOpener'
import { useSheet } from './useSheet'
import { useSkuSearch } from './useSkuSearch'

/** The result of the last code: the clerk sees it from the corner of an eye. */
export interface Answer {
  /** Undefined while the goods are looked up. */
  tone?: 'good' | 'warn' | 'bad'
  title: string
  code: string
  note?: string
  count?: string
  /** The goods of the piece to put aside. */
  goods?: string
}

export function useScanPage() {
  const request = readRequest()
  const t = useBillTexts()
  const { openWith, onLeave, isShown, stack } = usePage()
  const preferences = usePreferences(request)
  const sheet = useSheet(request, preferences)
  const opener = useOpener(request, preferences, sheet)
  const search = useSkuSearch(request)
  const { answer, stays } = useLastAnswer<Answer>()

  /** Until the rules are loaded, the defaults apply. */
  const rules = shallowRef<CodeRules>(readRules({}))
  const knownRules = loadOnce(async () => (rules.value = await loadRules(request)))
  const counting = useSheetCounting({ request, preferences, sheet, opener, rules: knownRules })

  /** The goods that an error is about: its text names a number, and a clerk looks for a piece. */
  const goodsOf = new WeakMap<object, string>()
  const nameOf = ({ productName, specName }: Pick<Sku, 'productName' | 'specName'>) =>
    [productName, specName].filter(Boolean).join(' ')

  function reasonOf(error: unknown) {
    if (error instanceof Refusal) return t(...error.text) + error.subject
    if (error instanceof DbError)
      void reportDbError({ apiKey1: 'offlineScan.scan', apiKey2: request.billCode, err: error })
    else if (!(error instanceof ServerError || error instanceof ReportedError)) console.error(error)
    return (error as Error)?.message || t('ScanHandleFail', '扫码处理失败，请重试')
  }

  let refusals = 0
  function showRefusal(code: string, error: unknown) {
    refusals++
    const title = reasonOf(error)
    const isUnknown = error instanceof Refusal ? error.text[0] === 'productLanage1' : isRefusal(error)
    const isUnread = isUnknown && isCutOff(code, rules.value)
    const note = isUnread ? t('codeCutOff', '长度不对（{0} 位），请再扫一次', code.length) : undefined
    answer.value = { tone: 'bad', title, code, note, goods: goodsOf.get(error as object) }
  }

  function showCounted(line: Line, code: string, isReverse = false): void {
    const title = nameOf(line)
    const words = isReverse
      ? ({ tone: 'warn', note: t('justRemoved', '已减去一件') } as const)
      : ({ tone: 'good', note: t('justScanned', '刚刚扫描') } as const)
    // The same goods may stand on several lines: in another batch, or each piece on its own.
    answer.value = { ...words, title, code, count: String(NUM_FORMATTER(totalOf(sheet.lines.value, line.skuId))) }
    scanner.feedback('success', code)
  }

  /** A piece whose batch is being made. */
  let unitAwaitingBatch: Unit | undefined
  function makeBatch(unit: Unit) {
    unitAwaitingBatch = unit
    void openWith(selectBatch, newBatchRequest(unit.sku, request), '/pages/inv/addBatch/addBatch')
  }

  const { isLocalDatabase, billCode, locationCode, cachedDataKey = '' } = request
  const scanPage = scanPageOf(isLocalDatabase ? `${billCode}/${locationCode}` : cachedDataKey)
  const storedScans = countedScans(scanPage)
  const ofDatabase = {
    ...storedScans,
    async includes(scan: Scan) {
      // Loading the lines first writes the counts that a reload has cut off.
      await sheet.ready()
      return storedScans.includes(scan)
    },
  }

  /** Decides whether codes that the last visit has left count. */
  const ofBill = {
    async includes() {
      await sheet.ready()
      return sheet.isDeclined()
    },
  }

  /** The chosen batches are being put into the lines, in place of what was counted until then. */
  const isChoosing = ref(false)

  const scanner = useScanner<Sku>(
    async (scan, sku): Promise<void> => {
      const { code, at, context } = scan
      const { isReverse } = context as { isReverse: boolean }
      try {
        const line = await counting.count({ page: scanPage, code, at }, sku, isReverse, makeBatch)
        // Pieces that were scanned before the user heard of a refusal don't replace it, except the refused goods
        // themselves.
        if (stays(scan) && answer.value?.goods !== nameOf(line)) scanner.feedback('success', code)
        else showCounted(line, code, isReverse)
      } catch (error) {
        if (error instanceof Error) goodsOf.set(error, nameOf(sku))
        throw error
      }
    },
    {
      antiRepeatWindow: 300,
      splitThreshold: 40,
      bufferTimeout: 500,
      cameraPause: 2000,
      storageName: scanPage,
      counts: { written: sheet.written, ...(request.isLocalDatabase ? ofDatabase : ofBill) },
      endsWithWindow: !request.isCachingData && !request.isLocalDatabase,
      // The switch as it was when the code was scanned: on a slow network the code has to wait.
      context: () => ({ isReverse: preferences.isReverse }),
      lookUp({ code }) {
        if (request.disabled) throw new Refusal('', request.disabledPlaceholder)
        return counting.find(code)
      },
      // Codes count even behind a mask, where a manual step is waiting for them.
      waits: () => isChoosing.value,
      reasonOf: (error) => [reasonOf(error), goodsOf.get(error as object)].filter(Boolean).join(' · '),
      onLate(scan) {
        if (!stays(scan)) answer.value = { title: t('lookingUp', '查询中'), code: scan.code }
      },
      onError: (error, { code }) => showRefusal(code, error),
    },
  )
  // A count in the local tables still takes the codes that are being looked up, even after the page was closed.
  if (!request.isLocalDatabase) onLeave(scanner.mayLeave)
  watch(
    () => scanner.scanFeedback.timestamp,
    () => {
      const { type, message } = scanner.scanFeedback
      if (type === 'repeat')
        answer.value = { tone: 'warn', title: t('repeatedScan', '重复扫码，没有再次计入'), code: message }
    },
  )

  /** Waits until all scanned codes are processed. Returns whether none was refused: the user has to see that first. */
  async function allCounted() {
    const before = refusals
    await scanner.settled()
    return refusals === before
  }

  /** Does a step that the user takes by hand, and shows when it fails. */
  async function attempt(name: string, work: () => Promise<unknown>, line?: Line) {
    try {
      await work()
    } catch (error) {
      if (line && error instanceof Error) goodsOf.set(error, nameOf(line))
      showRefusal(name, error)
      scanner.feedback('error', name)
    }
  }

  events.on('batchAddSuccess', ({ batchNo, expirationTime, productionDate }) => {
    const unit = unitAwaitingBatch
    unitAwaitingBatch = undefined
    if (!unit) return
    const sku = { ...unit.sku, batchNo, expirationDate: expirationTime || '', productionDate }
    void attempt(unit.code, async () => {
      showCounted(await counting.record({ ...unit, sku }), unit.code)
      // The piece was listed as not counted until now. Another piece of the same code may still be.
      const at = scanner.refused.findLastIndex(({ code }) => code === unit.code)
      if (at >= 0) scanner.refused.splice(at, 1)
    })
  })

  async function chooseBatches({ key, skuId }: Line) {
    // Pieces that are still being looked up are included. One may need a batch of its own: then its page opens, and the
    // others wait.
    const isCovered = new Promise<void>((resolve) => watch(isShown, () => resolve(), { once: true }))
    await withLoading(t('loading', '加载中'), () => Promise.race([scanner.settled(), isCovered]))
    await sheet.know(skuId)
    if (!isShown.value || stack.opening) return
    unitAwaitingBatch = undefined
    const line = sheet.lines.value.find((other) => other.key === key)
    if (!line) return
    const question = batchRequest(line, sheet.lines.value, request, preferences.showDtlQty)
    void openWith(selectBatch, question, '/pages/inv/selectBatch/selectBatch?isEmit=true')
  }
  events.on('selectBatchResult', (batchAnswer: BatchAnswer) => {
    // The answer names its goods, since a reload in between would have cleared them here.
    const { skuId, skuCode } = batchAnswer.modifyItem!
    isChoosing.value = true
    void attempt(skuCode, async () => {
      await sheet.ready()
      await sheet.know(skuId)
      const total = batchAnswer.data.reduce((sum, batch) => FLOAT_CALC.add(sum, batch.nowQty), 0)
      if (!preferences.isReverse && total > (await counting.limitOf({ skuId, skuCode }))) throw tooMany()
      if (!preferences.isReverse)
        await counting.mayCount({ skuId, skuCode, batchNo: batchAnswer.data[0]?.batchNo }, total, true)
      sheet.replaceLines(withBatches(sheet.lines.value, batchAnswer, request, preferences.showDtlQty))
    }).finally(() => (isChoosing.value = false))
  })

  const hasBatches = computed(() => rules.value.hasBatches && !!request.batchConfig)
  const hasUnique = computed(() => request.hasUnique && !!rules.value.uniqueMode)
  void sheet.ready().catch(showError)
  void knownRules().catch(console.error)

  return {
    request,
    preferences,
    sheet,
    search,
    answer,
    scanner,
    rules,
    hasBatches,
    hasUnique,
    ...useHandBack(request, sheet, allCounted, () => scanner.confirmRefused()),
    stillOpen: counting.stillOpen,
    learnStillOpen: counting.learnStillOpen,
    learnDtlQty: opener.learnDtlQty,
    chooseBatches: (line: Line) => attempt(line.barcode, () => chooseBatches(line)),
    /** A piece that doesn't belong here must not hold up the others. */
    dropCode: (line: Line, code: string) =>
      attempt(code, async () => {
        sheet.replaceLines(
          removeUnit(sheet.lines.value, { code, sku: { ...line, productUniqueCode: code }, isUnique: true }).lines,
        )
        // The bill takes one more now: ask it for the new limit.
        const { skuId, skuCode, barcode, batchNo } = line
        await counting
          .mayCount({ skuId, skuCode, barcode, batchNo }, totalOf(sheet.lines.value, skuId))
          .catch(console.error)
      }),
    setQty: (line: Line, qty: number) => attempt(line.barcode, () => counting.edit(line, qty), line),

    /** Handles a text in the page's own field. A typed text may search; a scanned one always counts. */
    enter(text: string, isScanned: boolean) {
      if (isScanned || preferences.offlineScanType === 1) scanner.pushScanCode(text)
      else void search.search(text)
    },
  }
}
