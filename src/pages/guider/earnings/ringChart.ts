import type { EChartsCoreOption } from 'echarts/core'

/** The parts of a commission around their whole. */
export const ringChart = (slices: { name: string; value: number; color: string }[], whole: string): EChartsCoreOption => ({
  textStyle: { fontFamily: 'inherit' },
  title: slices.length ? { text: whole, subtext: '100%', left: 'center', top: '40%', textStyle: { fontSize: 14 } } : undefined,
  series: [{
    type: 'pie', showEmptyCircle: false, radius: ['40%', '60%'], startAngle: 360, minAngle: 1, silent: true, label: { formatter: '{rate|{d}%}\n{b}', overflow: 'none', rich: { rate: { fontWeight: 'bold', lineHeight: 18 } } }, labelLine: { length: 5, length2: 16, lineStyle: { type: 'dashed' } },
    data: slices.map(({ name, value, color }) => ({ name, value, itemStyle: { color } })),
  }],
})
