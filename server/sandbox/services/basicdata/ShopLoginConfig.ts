import { refuse, service } from '../../service'

/** Shops that require a code by phone for each sign-in. Tests can add demo shops. */
export default service('everybody', {
  CheckShopLogin: ({ user, world }) => ({
    allowLogin: !world.keep('strictShops', () => new Set<number>()).has(user.shopIds[0]),
    mobile: user.phoneNumber,
  }),
  SendValidate: ({ input, world }) => world.sendCode(input.phoneNum),
  ValidateCodeByKey: ({ input, world }) => world.takeCode(input.phoneNum, input.code) || refuse('验证码错误'),
})
