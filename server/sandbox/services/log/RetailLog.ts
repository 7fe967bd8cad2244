import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  AddPosError({ body }) {
    console.warn('sandbox: till', JSON.stringify(body).slice(0, 500))
  },
})
