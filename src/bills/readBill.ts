import { showError, type Text, type Translate } from '@/api'
import { acceptChanges, differences, type Fact } from '@/changes'
import { dayText, FLOAT_CALC } from '@/common'
import { withLoading } from '@/platform'
import type { Bill, BillHeader, BillKind } from './kind'
import type { BillLine, LineChanges } from './line'
import { unwatched } from './lines/unwatched'

/** What headers show, under the names that all services share. */
const headerTexts: Record<string, Text> = {
  ouName: ['businessOrganization', '业务组织'],
  outOuName: ['outOu', '调出组织'],
  inOuName: ['inOu', '调入组织'],
  purchaseOuName: ['purchaseOuName', '采购组织'],
  saleOuName: ['saleOu', '销售组织'],
  outStockName: ['transferStockName', '调出仓库'],
  inStockName: ['inStockName', '调入仓库'],
  stockName: ['stockName', '仓库名称'],
  shopName: ['ShopName', '店铺名称'],
  supplierName: ['isSupplierBool', '供应商'],
  customerName: ['customerName', '客户'],
  sourceObjectName: ['sourceObject', '往来对象'],
  deptName: ['dept', '部门'],
  currencyName: ['currency', '币种'],
  receiverName: ['receiverName', '收货人'],
  receiverPhone: ['receiverPhone', '收货电话'],
  completeAddress: ['completeAddress', '收货地址'],
  logisticsName: ['logisticsCompany', '物流公司'],
  manualCode: ['ManualCode', '手工单号'],
  remark: ['remark', '备注'],
}
const headerDays: Record<string, Text> = {
  billDate: ['BillDate', '开单日期'],
  outdate: ['issueDate', '出库日期'],
  indate: ['inDate', '入库日期'],
  deliveryDate: ['deliveryDate', '交货日期'],
}

type Shown<H> = Pick<Bill<H & BillHeader>, 'header' | 'lines' | 'totalQty'>

/** Goods may come in batches, and what is printed with a motif. */
const lineKey = ({ skuId, batchNo, screenId }: Pick<BillLine, 'skuId' | 'batchNo'> & { screenId?: unknown }) =>
  `line ${skuId} ${batchNo ?? ''}${screenId ? ` ${screenId}` : ''}`

function factsOf<H extends BillHeader>(
  { qtyKey, amountKey, alsoShown }: BillKind<H>,
  { header, lines, totalQty }: Shown<H>,
  t: Translate,
) {
  const facts = new Map<string, Fact>()
  const tell = (key: string, label: string, text: string, isWordless?: boolean) =>
    facts.set(key, { key, label, text, isWordless })
  for (const [field, label] of Object.entries(headerTexts)) tell(field, t(...label), String(header[field] ?? ''))
  for (const [field, label] of Object.entries(headerDays)) {
    tell(field, t(...label), header[field] ? dayText(header[field] as string) : '')
  }
  for (const { key, label, text } of alsoShown?.(header as H, t) ?? []) tell(key, label, text)
  for (const line of lines) {
    if (line.rowStatus === 'del') continue
    const key = lineKey(line)
    const name = [line.productName, line.specValueName ?? line.specName, line.screenName].filter(Boolean).join(' ')
    // The same goods may stand in several lines.
    const [before, cost] = [facts.get(key)?.text, facts.get(`${key} amount`)?.text].map((text) => Number(text ?? 0))
    tell(key, name, String(FLOAT_CALC.add(before, Number(line[qtyKey] || 0))))
    // Not everybody may see what they cost.
    if (amountKey)
      tell(
        `${key} amount`,
        `${name} ${t('amount', '金额')}`,
        String(FLOAT_CALC.add(cost, Number(line[amountKey] || 0))),
        true,
      )
  }
  tell('totalQty', t('TotalQty', '总数量'), String(totalQty))
  return [...facts.values()]
}

/**
 * What the user of a bill has read of it: its header, the lines that were loaded and their sum. A deed that concerns the whole
 * bill is done to that.
 */
export function readBill<H extends BillHeader>(bill: Bill<H>) {
  const { kind, t } = bill
  let read: Fact[] = []
  /** He has said yes to a deed: what it makes of the bill is his own. */
  let isDeedDone = false
  const factsNow = ({ header, lines, totalQty }: Shown<H> = bill) =>
    factsOf(kind, { header, lines: unwatched(lines), totalQty }, t)
  const isWhole = () => bill.lines.length >= bill.totalCount

  /** The bill as it is now, with as many lines as the user has read. */
  async function fetchNow(): Promise<Fact[]> {
    const wanted = new Set(read.filter(({ key }) => key.startsWith('line ')).map(({ key }) => key))
    const [header, first] = await Promise.all([kind.fetchHeader(bill.id), kind.fetchLines(bill.id, 0)])
    const lines = [...first.items]
    const isMissing = () => {
      const there = new Set(lines.map(lineKey))
      return isWhole() || [...wanted].some((key) => !there.has(key.replace(/ amount$/, '')))
    }
    while (lines.length < first.totalCount && isMissing()) {
      const { items } = await kind.fetchLines(bill.id, lines.length)
      if (!items.length) break
      lines.push(...items)
    }
    const facts = factsOf(kind, { header, lines, totalQty: first.totalQty }, t)
    // Of a long bill he has read the lines that he has scrolled to, and the sum.
    return isWhole() ? facts : facts.filter(({ key }) => !key.startsWith('line ') || wanted.has(key))
  }

  function show(shown?: Shown<H>) {
    read = factsNow(shown)
    isDeedDone = false
  }

  return {
    /** The page shows the bill, or more of its lines. */
    show,
    /** It has been loaded anew. Only after a deed of his own has he read it by that. */
    reloaded() {
      if (isDeedDone) show()
    },
    more() {
      const known = new Set(read.map(({ key }) => key))
      read.push(...factsNow().filter(({ key }) => !known.has(key)))
    },

    /**
     * Before a save: what its user has typed he has read as well. Answers what to do once the bill has been loaded anew.
     * Without `changes` only the service knows which goods he has put on it: those that are new.
     */
    saving(changes: LineChanges | undefined, isHeaders = bill.isModify) {
      const { add = [], upd = [], del = [] } = changes ?? {}
      const own = [...add, ...upd, ...del, ...bill.lines.filter((line) => line.rowStatus)]
      const touched = new Set(own.flatMap((line) => [lineKey(line), `${lineKey(line)} amount`]))
      const grown = [...add, ...upd].reduce((sum, line) => FLOAT_CALC.add(sum, Number(line[kind.qtyKey] || 0)), 0)
      const lost = [...upd, ...del].reduce((sum, line) => FLOAT_CALC.add(sum, Number(line.originQty || 0)), 0)
      const known = FLOAT_CALC.subtract(FLOAT_CALC.add(bill.savedQty || 0, grown), lost)
      return () => {
        const was = new Map(read.map((fact) => [fact.key, fact]))
        const now = factsNow()
        const fresh = changes
          ? []
          : now.filter(({ key, isWordless }) => key.startsWith('line ') && !isWordless && !was.has(key))
        const expected = String(fresh.reduce((sum, { text }) => FLOAT_CALC.add(sum, Number(text)), known))
        const isHis = ({ key, text, isWordless }: Fact) =>
          touched.has(key) ||
          !was.has(key) ||
          // A new discount or date reaches all lines and may bring more with it.
          (isHeaders && (isWordless || !key.startsWith('line '))) ||
          (key === 'totalQty' && text === expected)
        read = now.map((fact) => (isHis(fact) ? fact : was.get(fact.key)!))
      }
    },

    /** What a colleague has changed since, of a bill that has just been loaded anew: told, it is read. */
    news() {
      const now = factsNow()
      const seen = new Set(read.map(({ key }) => key))
      const found = differences(read, isWhole() ? now : now.filter(({ key }) => seen.has(key)))
      read = now
      return found
    },

    /** Whether a deed may be done to the bill as it is now: what its user hasn't read he is shown first. */
    async accepts(deed: string) {
      try {
        const now = await withLoading(t('loading', '加载中'), fetchNow)
        const found = differences(read, now)
        if (found.length) {
          const isMeant = await acceptChanges(found, deed, t)
          if (!(await bill.loadData()) || !isMeant) return false
        }
        isDeedDone = true
        return true
      } catch (error) {
        showError(error)
        // A colleague may have deleted it.
        if (!(await bill.loadData())) bill.failed = true
        return false
      }
    },
  }
}
