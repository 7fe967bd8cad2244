import { service } from '../../service'

export default service(['ShopTools', 'MPOS'], {
  GetReturnReasonDtlList: () =>
    ['破损', '污渍', '脱线', '色差', '配件缺失', '尺码标错'].map((reasonName, index) => ({
      id: index + 1,
      reasonName,
      status: true,
    })),
})
