import { service } from '../../service'

export default service({
  GetWithCurrentUser({ user, world }) {
    const { login: _login, password: _password, title: _title, shopIds: _shops, ...known } = user
    return {
      ...known,
      ...world.group,
      id: world.group.ouId,
      timeZoneId: 8,
      countryId: 1,
      versionType: 1,
      employeeName: user.userName,
      employeeCode: `E${user.employeeId}`,
      email: `${user.userCode}@demo.com`,
      applyScopeIds: [1, 7, 8],
    }
  },
})
