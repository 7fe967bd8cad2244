import { service } from '../../service'
import { specs } from '../../world/goods'

/** Each specification has one group with all its values; sizes have another one for waists. */
export default service(['APP-BasicData', 'goodsProductApprove'], {
  GetAllSepcGroupGrpc: ({ input }) =>
    specs
      .filter(({ id }) => id === Number(input.specId))
      .flatMap(({ id, specName, specCode }) => [
        { id, specId: id, specgroupCode: specCode, specgroupName: `全部${specName}` },
        ...(specCode === 'Size' ? [{ id: 21, specId: id, specgroupCode: 'Waist', specgroupName: '腰围' }] : []),
      ]),
})
