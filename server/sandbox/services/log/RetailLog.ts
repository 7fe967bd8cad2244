import { service } from '../../service'

export default service({
  AddPosError({ body }) {
    console.warn('sandbox: till', JSON.stringify(body).slice(0, 500))
  },
})
