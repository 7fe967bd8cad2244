import { fitting, like } from '../../engine/list'
import { dictionaryCalls, entriesOf, specValueBook, type Entry } from '../../masterData/dictionaries'
import { service } from '../../service'

export default service('everybody', {
  /** The values of a specification. "0" means all. */
  GetSpecId: (request) =>
    entriesOf(specValueBook, request, {
      specCode: (value, asked) => asked !== '01' || Number((value as Entry).specId) === 1,
      specId: (value, asked) => !Number(asked) || Number((value as Entry).specId) === Number(asked),
    }),
  /** All values for goods, even if the request asks for a page. One group only has waist sizes. */
  GetProductSpecValue({ input, world }) {
    const isOffered = ({ specId, status, specValueName }: Entry) =>
      Number(specId) === Number(input.specId) &&
      Number(status) &&
      (Number(input.specgroupId) !== 21 || /^\d+$/.test(String(specValueName)))
    return fitting(specValueBook.rows(world).filter(isOffered), input, {
      searchKey: like('specValueCode', 'specValueName'),
    })
  },
  ...dictionaryCalls(specValueBook),
})
