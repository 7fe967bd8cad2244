import type { EChartsCoreOption } from 'echarts/core'

export interface ChartForms {
  /** Names and percentages (`value1`) as labels of the second series. */
  isF?: boolean
  /** The design's violets for the first five items of the first series. */
  isC?: boolean
  /** Writes thousands as "k" on the axis. */
  isM?: boolean
}

type Item = { name?: string; value?: unknown; value1?: number | string; itemStyle?: object }
type Series = { type?: string; data?: (Item | number | string | null)[]; label?: object }

const violets = ['#D2CCFD', '#C3BAFB', '#A497FA', '#8675F8', '#6852F6']

const listOf = <T>(value: T | T[] | undefined) => (value === undefined ? [] : Array.isArray(value) ? value : [value])

const valueOf = (item: Item | number | string | null) => (item && typeof item === 'object' ? item.value : item)

/** Whether there is anything to draw. A ring has no segment for 0. */
export const hasValues = ({ series }: EChartsCoreOption) =>
  listOf(series as Series | Series[] | undefined).some(({ type, data = [] }) =>
    data.map(valueOf).some((value) => (type === 'pie' ? Number(value) > 0 : (value ?? '') !== '')),
  )

/** Two lines; the page's option defines the styles `time` and `name`. */
function percentLabels(series: Series): Series {
  const formatter = ({ name }: { name: string }) => {
    const item = (series.data as Item[] | undefined)?.find((one) => one.name === name)
    return `{time|${item?.value1 ?? ''}%}\n{name|${name}}`
  }
  return { ...series, label: { ...series.label, formatter } }
}

function violetItems(series: Series): Series {
  const data = series.data?.map((item, index) => {
    if (index >= violets.length) return item
    const record = typeof item === 'object' ? item : { value: item }
    return { ...record, itemStyle: { ...(record as Item).itemStyle, color: violets[index] } }
  })
  return { ...series, data }
}

const inThousands = (axis: { axisLabel?: object }) => ({
  ...axis,
  axisLabel: { ...axis.axisLabel, formatter: (value: number | string) => `${Number(value) / 1000}k` },
})

/** The width (px) of a chart on a phone. */
const phone = 326
/** The width (px) that "12月" needs on the axis. */
const ofMonth = 32
interface Fitted {
  dataZoom?: { endValue: number }[]
  xAxis?: { data?: unknown[]; axisLabel?: object }
  grid?: object
}

/** Shortens "1月" to "12月" to their numbers where the full names don't fit. */
function withShortNames(option: EChartsCoreOption, width: number): EChartsCoreOption {
  const { dataZoom, xAxis } = option as Fitted
  const names = (xAxis?.data ?? []).map((name) => /^(\d+)(\D+)$/.exec(String(name)))
  const inView = dataZoom ? dataZoom[0].endValue + 1 : names.length
  if (!names.length || inView * ofMonth < width || names.some((name) => !name || name[2] !== names[0]![2]))
    return option
  return {
    ...option,
    xAxis: { ...xAxis, axisLabel: { ...xAxis!.axisLabel, formatter: (name: string) => name.replace(/\D+$/, '') } },
  }
}

/** An option for a chart of this width: one that is scrolled on a phone shows more at once where there is room. */
export const fitted = (option: EChartsCoreOption, width: number) => withShortNames(withRoom(option, width), width)

function withRoom(option: EChartsCoreOption, width: number): EChartsCoreOption {
  const { dataZoom, xAxis, grid } = option as Fitted
  if (!dataZoom || width <= phone) return option
  const inView = Math.floor(((dataZoom[0].endValue + 1) * width) / phone)
  return inView < (xAxis?.data?.length ?? 0)
    ? { ...option, dataZoom: dataZoom.map((zoom) => ({ ...zoom, endValue: inView - 1 })) }
    : { ...option, dataZoom: undefined, grid: { ...grid, bottom: 32 } }
}

/** The page's option with the requested styles; the page's own record isn't changed. */
export function chartOption(option: EChartsCoreOption, { isF, isC, isM }: ChartForms): EChartsCoreOption {
  const series = listOf(option.series as Series | Series[] | undefined)
  const hasPercentages = (series[1]?.data?.[0] as Item | undefined)?.value1 !== undefined
  const formed = series.map((one, index) => {
    if (index === 0 && isC) return violetItems(one)
    return index === 1 && (isF || hasPercentages) ? percentLabels(one) : one
  })
  const xAxis = isM ? listOf(option.xAxis as object | object[] | undefined).map(inThousands) : option.xAxis
  return { ...option, series: formed, ...(xAxis ? { xAxis } : {}) }
}
