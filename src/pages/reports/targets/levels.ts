import { shallowReactive } from 'vue'
import type { Text } from '@/api'
import { figureText } from '@/common'
import { columnsOf, type ColumnsKept, type ReportColumn } from '@/reports/shown'
import type { Level, TargetRow } from './ask'

const { word, money, percent } = columnsOf<TargetRow>()
const figures = [
  percent('successRate', 'targetRate', '完成率'),
  money('saleTarget', 'targetAmount', '目标'),
  money('finishedPerformanceAmount', 'finishedPerformance', '已完成业绩'),
  money('incompletePerformanceAmount', 'incompletePerformance', '未完成业绩'),
]
const share = percent('contributeRate', 'contributionRate', '贡献率')

/** The columns that the user has frozen and hidden. They are kept until the app is closed. */
export const columnsKept = shallowReactive<ColumnsKept>({})

/** The levels by which the targets are split, and the names that identify their sets of columns. */
export const levels: Record<Level, { text: Text; set: string; columns: ReportColumn<TargetRow>[] }> = {
  area: {
    text: ['BusinessArea', '业务地区'],
    set: 'ouColumn',
    columns: [
      word('opAreaName', 'BusinessArea', '业务地区'),
      ...figures,
      {
        ...money('finishedShopCount', 'finishedShops', '达标店铺'),
        below: ({ finishedShopRate }) => figureText(finishedShopRate, 'percent2'),
      },
      {
        ...money('incompleteShopCount', 'incompleteShops', '未达标店铺'),
        below: ({ incompleteShopRate }) => figureText(incompleteShopRate, 'percent2'),
      },
      share,
    ],
  },
  shop: { text: ['shop', '店铺'], set: 'shopColumn', columns: [word('shopName', 'shop', '店铺'), ...figures, share] },
  clerk: {
    text: ['ShopAssistant', '店员'],
    set: 'mebColumn',
    columns: [
      { ...word('employeeName', 'ShopAssistant', '店员'), below: ({ shopName }) => shopName },
      ...figures,
      share,
    ],
  },
}
