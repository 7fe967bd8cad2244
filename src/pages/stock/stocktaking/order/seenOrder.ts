import { watch } from 'vue'
import { showError } from '@/api'
import { confirmDespiteChanges, differences, type Fact } from '@/changes'
import { dayText, FLOAT_CALC, momentText } from '@/common'
import { withLoading } from '@/platform'
import { askHeader, isWhole, submittedIn, type CountedLine, type Order, type OrderHeader } from '@/stocktaking'

type Line = Pick<CountedLine, 'skuId' | 'batchNo' | 'productName' | 'firstQty'> & {
  locationCode?: string
  specName?: unknown
  spec?: unknown
}

const sumOf = (lines: Pick<Line, 'firstQty'>[]) =>
  lines.reduce((sum, { firstQty }) => FLOAT_CALC.add(sum, Number(firstQty)), 0)

/**
 * Knows what the user of an order has read of it: its header, and the lines that others have submitted. Counts from this
 * device are the user's own. Answers whether a step may be done to the order as it is now.
 */
export function useSeenOrder(order: Order) {
  const { t } = order
  let seenByKey = new Map<string, Fact>()

  function factsOf(header: OrderHeader, lines: Line[] = [], totalQty = 0) {
    const headerFacts: Fact[] = [
      { key: 'stockName', label: t('warehouseLabel', '仓库'), text: header.stockName },
      { key: 'firstCounter', label: t('firstCounterLabel', '初盘人'), text: header.firstCounter },
      { key: 'firstCountDate', label: t('firstCountDate', '初盘日期'), text: dayText(header.firstCountDate) },
      { key: 'invTime', label: t('countBegins', '盘点开始'), text: momentText(header.invTime) },
    ]
    // Without a network the device may not know them.
    if (isWhole(header))
      headerFacts.push(
        { key: 'scopeName', label: t('scopeNameLabel', '盘点范围'), text: header.scopeName ?? '' },
        {
          key: 'productFilterDescription',
          label: t('goodsConditionLabel', '商品条件'),
          text: header.productFilterDescription ?? '',
        },
      )
    const lineFacts = lines.map(({ skuId, batchNo, locationCode, productName, specName, spec, firstQty }) => ({
      key: `line ${skuId}/${batchNo ?? ''}/${locationCode ?? ''}`,
      label: [productName, specName ?? spec, batchNo, locationCode].filter(Boolean).join(' '),
      text: String(Number(firstQty)),
    }))
    return [...headerFacts, ...lineFacts, { key: 'totalQty', label: t('TotalQty', '总数量'), text: String(totalQty) }]
  }

  let wasElsewhere = false
  /** Counts facts as read when they are shown for the first time. Loading the order again after a step doesn't change them. */
  function markRead() {
    // The page now shows other lines (this device's, or everybody's): what was read of the former counts no more.
    if (order.isElsewhere !== wasElsewhere) seenByKey = new Map()
    wasElsewhere = order.isElsewhere
    const facts = order.isElsewhere
      ? factsOf(order.header, order.lines as CountedLine[], order.totalQty)
      : factsOf(order.header)
    for (const fact of facts) if (!seenByKey.has(fact.key)) seenByKey.set(fact.key, fact)
  }
  watch(
    () => [order.version, order.lines.length],
    () => void (order.version && markRead()),
  )

  // Users know what they type themselves.
  watch(
    () => (order.isModify ? factsOf(order.header) : []),
    (facts) => facts.forEach((fact) => fact.key !== 'totalQty' && seenByKey.set(fact.key, fact)),
    { flush: 'sync' },
  )

  return async function accepts(step: string) {
    try {
      const { id, header, isElsewhere } = order
      const [currentHeader, lines] = await withLoading(t('loading', '加载中'), () =>
        Promise.all([askHeader(id), isElsewhere ? submittedIn(id, header.zoning) : []]),
      )
      const hasAllLines = order.lines.length >= order.totalCount
      const facts = factsOf({ ...header, ...currentHeader }, lines as Line[], sumOf(lines)).filter(
        ({ key }) => seenByKey.has(key) || (hasAllLines && key.startsWith('line ')),
      )
      const changes = differences([...seenByKey.values()], facts)
      if (!changes.length) return true
      const isAccepted = await confirmDespiteChanges(changes, step, t)
      seenByKey = new Map(facts.map((fact) => [fact.key, fact]))
      return (await order.loadData()) && isAccepted
    } catch (error) {
      showError(error)
      return false
    }
  }
}
