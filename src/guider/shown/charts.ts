import type { EChartsCoreOption } from 'echarts/core'
import { figureText } from '@/common'
import { axisText, chartOf } from '@/reports/shown'

/** Seven values are side by side, so large ones are shown without decimals. */
const atPoint = ({ value }: { value: number }) => figureText(Math.abs(value) < 1000 ? value : Math.round(value))

/** A figure day by day: seven are visible, each with its value. `axis` sets the range of the axis. */
export function courseChart(days: string[], name: string, values: number[], axis: object): EChartsCoreOption {
  const option = chartOf(days, [{ name, values }], {
    inView: 7,
    isCurved: true,
    formatValue: (value) => axisText(Math.round(value)),
  })
  const [leftAxis] = option.yAxis as object[]
  const [line] = option.series as object[]
  return {
    ...option,
    // Its title names the only line.
    legend: { show: false },
    yAxis: [{ ...leftAxis, ...axis }],
    series: [
      {
        ...line,
        showSymbol: true,
        label: { show: true, position: 'top', fontSize: 11, formatter: atPoint },
        labelLayout: { hideOverlap: true },
      },
    ],
  }
}

/** A little higher than the highest value, in eight steps. */
export function risingAxis(values: number[]) {
  const max = Math.max(0, ...values) + 8
  return { min: 0, max, interval: max / 8 }
}
/** From 10 to 180, unless a value is outside. */
export const incomeAxis = (values: number[]) => ({
  splitNumber: 5,
  ...(values.every((value) => value >= 10 && value <= 180) && { min: 10, max: 180 }),
})
