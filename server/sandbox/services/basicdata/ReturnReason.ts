import { service } from '../../service'

/** The reasons for returns, each with the kind that it belongs to. */
const reasons: [returnReasonId: number, returnName: string, reasonName: string][] = [
  [1, '质量问题', '破损'],
  [1, '质量问题', '污渍'],
  [1, '质量问题', '脱线'],
  [2, '与描述不符', '色差'],
  [2, '与描述不符', '配件缺失'],
  [2, '与描述不符', '尺码标错'],
]

export default service(['ShopTools', 'MPOS'], {
  GetReturnReasonDtlList: () =>
    reasons.map(([returnReasonId, returnName, reasonName], index) => ({
      id: index + 1,
      returnReasonId,
      returnName,
      reasonName,
      status: true,
    })),
})
