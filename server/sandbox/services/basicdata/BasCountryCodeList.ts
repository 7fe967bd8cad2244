import { service } from '../../service'

const country = (codeValue: string, name: string, regexp: string) => ({
  codeValue,
  countryAndCodeValue: `${name} +${codeValue}`,
  regexp,
})

export default service('everybody', {
  GetByOuId: () => ({ codeValue: '86' }),
  GetAll: () => [
    country('86', '中国大陆', '^1[3-9]\\d{9}$'),
    country('852', '中国香港', '^[5-9]\\d{7}$'),
    country('65', '新加坡', '^[89]\\d{7}$'),
    country('44', '英国', ''),
  ],
})
