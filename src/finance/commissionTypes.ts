import type { EChartsCoreOption } from 'echarts/core'
import type { Text } from '@/api'

/** The types of commission. There is no 6. */
export const commissionTypeData: { id: number; text: Text; color: string }[] = [
  { id: 0, text: ['goods', '商品'], color: '#F66E43' },
  { id: 1, text: ['service', '服务'], color: '#FBAE66' },
  { id: 2, text: ['Coupons', '优惠券'], color: '#E8F69D' },
  { id: 3, text: ['couponBag', '券包'], color: '#AADEA6' },
  { id: 4, text: ['TheGiftCard', '礼品卡'], color: '#64C3A7' },
  { id: 5, text: ['DepositAmount', '储值'], color: '#2F68BE' },
  { id: 7, text: ['external', '外部'], color: '#F6C443' },
]

/** The segments of a ring around the total. Types without commission are left out, since each segment adds a gap. */
export const ringChart = (
  slices: { name: string; value: number; color: string }[],
  totalLabel: string,
): EChartsCoreOption => ({
  title: slices.some(({ value }) => value > 0)
    ? { text: totalLabel, subtext: '100%', left: 'center', top: '40%', textStyle: { fontSize: 14 } }
    : undefined,
  series: [
    {
      type: 'pie',
      showEmptyCircle: false,
      radius: ['40%', '60%'],
      startAngle: 360,
      minAngle: 1,
      silent: true,
      label: {
        formatter: '{rate|{d}%}\n{b}',
        overflow: 'none',
        rich: { rate: { fontWeight: 'bold', lineHeight: 18 } },
      },
      labelLine: { length: 5, length2: 4, lineStyle: { type: 'dashed' } },
      data: slices
        .filter(({ value }) => value > 0)
        .map(({ name, value, color }) => ({ name, value, itemStyle: { color } })),
    },
  ],
})
