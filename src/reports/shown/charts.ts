import type { EChartsCoreOption } from 'echarts/core'
import { readsChinese, useTexts } from '@/api'
import { figureText, FLOAT_CALC, FMONEYNoDecimal } from '@/common'

export interface ChartSeries {
  name: string
  /** null is unknown and leaves a gap. */
  values: (number | string | null)[]
  kind?: 'line' | 'column'
  /** In percent: uses an axis of its own at the right, which may go below 0. */
  isRate?: boolean
  /** A number of pieces beside amounts: also uses the right axis. */
  isCount?: boolean
  color?: string
  /** The index of the selected column. */
  chosenIndex?: number
  isDashed?: boolean
  /** Shows the values at their points, with this unit. */
  valueUnit?: string
  barWidth?: number
}
interface Axes {
  /** The number of categories that are visible at once; the others can be scrolled to. */
  inView?: number
  /** The format of the values on the left axis. */
  formatValue?: (value: number) => string
  /** The smallest step of the left axis. */
  minInterval?: number
  isCurved?: boolean
  /** The titles of the left and the right axis. */
  axisNames?: [left: string, right: string]
  /** The categories are names, not times: each is written, at an angle, and has a point on the curve. */
  hasNamedCategories?: boolean
}

const colors = ['#2563eb', '#0f9d6b', '#e08a1e', '#8a56f6', '#d6457f']
const grey = { color: '#667085', fontSize: 11 }

const thousand = 10_000
const inThousands = new Intl.NumberFormat('en', { notation: 'compact', maximumFractionDigits: 1 })
/** 120,000 is "12万", or "120K" in English, since an axis has little room. */
export function axisText(value: number) {
  if (Math.abs(value) < thousand) return String(FMONEYNoDecimal(Math.round(value * 100) / 100))
  if (!readsChinese()) return inThousands.format(value)
  return `${FMONEYNoDecimal(Math.round((value / thousand) * 10) / 10)}万`
}

/** Values are close together, so large ones are shown without decimals. */
const shortText = (value: number) => axisText(Math.abs(value) < 100 ? value : Math.round(value))

interface Range {
  min: number
  max: number
}
/** The end of the axis for columns, with room for the values of a line above them. */
function withRoom({ max }: Range) {
  const step = 2 * 10 ** Math.floor(Math.log10(max > 0 ? max : 1))
  return Math.ceil((max * 1.4) / step) * step || 4
}
const axis = (written: (value: number) => string, name?: string, align = 'left') => ({
  type: 'value',
  name,
  nameTextStyle: { ...grey, align },
  splitNumber: 4,
  // When all values are 0 the library would scale the axis up to 1.2.
  max: ({ min, max }: Range) => (min || max ? null : 4),
  axisLabel: { ...grey, formatter: written },
  splitLine: { lineStyle: { type: 'dashed', color: '#e8ebf1' } },
})

const numberOrNull = (value: number | string | null | undefined) =>
  value === null || value === undefined || value === '' ? null : Number(value)
/** Three short dashes, as the legend of a dashed line. */
const dashes = 'path://M0,6h7v2h-7z M9,6h7v2h-7z M18,6h7v2h-7z'
const atPoint = (formatValue: (value: number) => string) => ({
  show: true,
  position: 'top',
  ...grey,
  fontSize: 10,
  formatter: ({ value }: { value: number | null }) => (value === null ? '' : formatValue(value)),
})

/**
 * Lines and columns over the same categories. A single day or month, or the only one with data, has no trend: its values are
 * shown as columns with their figures.
 */
export function chartOf(
  categories: string[],
  series: ChartSeries[],
  { inView = 6, formatValue = axisText, minInterval, isCurved, axisNames, hasNamedCategories }: Axes = {},
): EChartsCoreOption {
  const hasRates = series.some(({ isRate }) => isRate)
  const hasRight = hasRates || series.some(({ isCount }) => isCount)
  const isPushed = categories.length > inView
  const isSingle =
    categories.filter((_, at) => series.some(({ values }) => numberOrNull(values[at]) !== null)).length === 1
  const percent = (value: number) => `${Math.round(value)}%`
  return {
    color: colors,
    grid: {
      top: axisNames ? 28 : 12,
      right: hasRight ? 8 : 16,
      bottom: isPushed ? 52 : 32,
      left: 8,
      containLabel: true,
    },
    legend: {
      bottom: 0,
      icon: 'roundRect',
      itemWidth: 10,
      itemHeight: 10,
      textStyle: grey,
      type: 'scroll',
      data: series.map(({ name, isDashed }) => ({ name, ...(isDashed && { icon: dashes }) })),
    },
    tooltip: { trigger: 'axis', confine: true },
    xAxis: {
      type: 'category',
      data: categories,
      axisLabel: {
        ...grey,
        interval: 0,
        hideOverlap: true,
        ...(hasNamedCategories && categories.length > 1 && { rotate: 30, width: 88, overflow: 'truncate' }),
      },
      axisTick: { show: false },
      axisLine: { lineStyle: { color: '#e8ebf1' } },
    },
    yAxis: [
      {
        ...axis(formatValue, axisNames?.[0]),
        minInterval,
        ...(series.filter(({ valueUnit }) => valueUnit).length > 1 && { max: withRoom }),
      },
      ...(hasRight
        ? [
            {
              ...axis(hasRates ? percent : axisText, axisNames?.[1], 'right'),
              minInterval: 1,
              splitLine: { show: false },
            },
          ]
        : []),
    ],
    ...(isPushed && {
      dataZoom: [
        { type: 'inside', zoomLock: true, startValue: 0, endValue: inView - 1, preventDefaultMouseMove: false },
        {
          type: 'slider',
          zoomLock: true,
          startValue: 0,
          endValue: inView - 1,
          height: 6,
          bottom: 26,
          brushSelect: false,
          showDetail: false,
          showDataShadow: false,
          handleSize: 0,
          borderColor: 'transparent',
          backgroundColor: '#f3f5f9',
          fillerColor: '#c9d3e6',
        },
      ],
    }),
    series: series.map(
      ({ name, values, kind = 'line', isRate, isCount, color, chosenIndex, isDashed, valueUnit, barWidth = 18 }) => ({
        name,
        type: kind === 'line' && !isSingle ? 'line' : 'bar',
        data: values.map((value, index) =>
          index === chosenIndex ? { value: numberOrNull(value), itemStyle: { color: '#e08a1e' } } : numberOrNull(value),
        ),
        yAxisIndex: isRate || isCount ? 1 : 0,
        // If only one category has values, they are shown side by side.
        ...(isSingle ? { barMaxWidth: 32, barGap: '50%' } : { barMaxWidth: barWidth }),
        symbolSize: 5,
        smooth: isCurved,
        // A smoothed curve would dip below 0.
        smoothMonotone: 'x',
        showSymbol: !isCurved || hasNamedCategories,
        tooltip: { valueFormatter: (value: number) => figureText(value, isRate ? 'percent' : 'number') },
        ...(color && { itemStyle: { color } }),
        ...(isDashed && { lineStyle: { type: 'dashed' } }),
        ...(isSingle && { label: atPoint(isRate ? percent : isCount ? axisText : formatValue) }),
        ...(valueUnit !== undefined && { label: atPoint((value) => `${shortText(value)}${valueUnit}`) }),
      }),
    ),
  }
}

/** Both sides have the same width, with room for their values. */
const widest = ({ min, max }: Range) => Math.max(-min, max) * 1.4 || 1

/** Two rates of the same things as facing bars: the user's own at the right. */
export function facingOf(categories: string[], ownSeries: ChartSeries, otherSeries: ChartSeries): EChartsCoreOption {
  const percentText = (value: number) => `${figureText(Math.abs(value))}%`
  const side = ({ name, values, color }: ChartSeries, sign: 1 | -1) => ({
    name,
    type: 'bar',
    stack: 'both',
    barMaxWidth: 14,
    itemStyle: { color },
    tooltip: { valueFormatter: (value: number | null) => (value === null ? '-' : percentText(value)) },
    data: values.map((value) => (numberOrNull(value) === null ? null : numberOrNull(value)! * sign)),
    label: {
      show: true,
      position: sign > 0 ? 'right' : 'left',
      ...grey,
      formatter: ({ value }: { value: number }) => percentText(value),
    },
  })
  return {
    grid: { top: 8, right: 8, bottom: 28, left: 8, containLabel: true },
    legend: { bottom: 0, icon: 'roundRect', itemWidth: 10, itemHeight: 10, textStyle: grey },
    tooltip: { trigger: 'axis', confine: true },
    xAxis: {
      type: 'value',
      axisLabel: { show: false },
      splitLine: { show: false },
      min: (range: Range) => -widest(range),
      max: widest,
    },
    yAxis: {
      type: 'category',
      inverse: true,
      data: categories,
      axisLabel: grey,
      axisTick: { show: false },
      axisLine: { show: false },
    },
    series: [side(otherSeries, -1), side(ownSeries, 1)],
  }
}

export interface Slice {
  name: string
  value: number
}

/** The parts of a total. The smallest parts are combined into one; negative ones can't be shown. */
export function ringOf(
  slices: Slice[],
  {
    most: restFrom = 5,
    rest: restName = useTexts('ReportQuery')('others', '其他'),
    /** Shows the slices in the given order, not by size. */ inOrder = false,
  } = {},
): EChartsCoreOption {
  const positiveSlices = slices.filter(({ value }) => value > 0)
  const drawn = inOrder ? positiveSlices : positiveSlices.sort((one, other) => other.value - one.value)
  const small = drawn.slice(restFrom)
  const data =
    small.length > 1
      ? [
          ...drawn.slice(0, restFrom),
          { name: restName, value: small.reduce((sum, { value }) => FLOAT_CALC.add(sum, value), 0) },
        ]
      : drawn
  return {
    color: [...colors, '#98a2b3'],
    tooltip: { trigger: 'item', confine: true },
    series: [
      {
        type: 'pie',
        radius: ['44%', '66%'],
        data,
        // A phone has room for five characters beside it.
        label: { formatter: '{b}\n{d}%', overflow: 'break', bleedMargin: 2, ...grey },
        // Two lines of text above the ring.
        labelLine: { length: 12, length2: 4 },
      },
    ],
  }
}

/** A ranking: horizontal bars, the first one on top. */
export function barsOf(rows: Slice[]): EChartsCoreOption {
  const upwards = [...rows].reverse()
  return {
    color: colors,
    grid: { top: 4, right: 72, bottom: 4, left: 8, containLabel: true },
    tooltip: { trigger: 'axis', confine: true },
    xAxis: { type: 'value', show: false },
    yAxis: {
      type: 'category',
      data: upwards.map(({ name }) => name),
      axisLabel: grey,
      axisTick: { show: false },
      axisLine: { show: false },
    },
    series: [
      {
        type: 'bar',
        data: upwards.map(({ value }) => Math.round(value * 100) / 100),
        barMaxWidth: 18,
        label: { show: true, position: 'right', ...grey, formatter: ({ value }: { value: number }) => axisText(value) },
      },
    ],
  }
}
