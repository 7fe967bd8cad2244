import { service } from '../../service'

/** The chain's questions for a new store. */
const opening = [
  { title: '店铺类型', type: 'radio', options: ['商场店', '街边店', '奥莱店'] },
  { title: '需要的区域', type: 'checkbox', options: ['橱窗', '试衣间', '休息区', '仓库'] },
  { title: '可进场日期', type: 'date', options: [] },
  { title: '商场对装修的要求', type: 'text', options: [] },
]

export default service(['APP-StoreTerminal'], {
  GetAll: ({ input }) => {
    const items =
      input.questionnaireName === '开店申请单问卷'
        ? [
            {
              id: 1,
              questionnaireName: input.questionnaireName,
              questionnaireContents: opening.map((question, index) => ({ id: index + 1, ...question })),
            },
          ]
        : []
    return { items, totalCount: items.length }
  },
})
