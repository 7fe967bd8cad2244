import { brandBook, dictionaryCalls, entriesOf } from '../../masterData/dictionaries'
import { anyCase, service, type Method } from '../../service'

const choices: Method = ({ input, world }) => entriesOf(brandBook, { input: anyCase({ ...input, status: 1 }), world })

export default service('everybody', {
  /** The brands that can be chosen for an organisation and a shop. */
  GetAllForSelectPost: choices,
  GetAllForSelect: choices,
  GetListByCondition: (request) => entriesOf(brandBook, request),
  ...dictionaryCalls(brandBook),
})
