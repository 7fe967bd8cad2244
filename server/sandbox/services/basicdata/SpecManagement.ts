import { Plain, service } from '../../service'
import { specs } from '../../world/goods'

export default service('everybody', {
  GetSpecTree: () => new Plain([{ id: 0, specName: '规格', children: specs }]),
  GetAllSpecForBasPara: ({ input }) => ({ items: specs.filter(({ specCode }) => specCode === input.precisionKey) }),
})
