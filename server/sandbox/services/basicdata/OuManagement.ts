import { paged, refuse, service } from '../../service'
import { fields } from '../../world/machines'
import { currencies } from '../../till/tills'
import { staffName } from '../../world/employees'
import { organisationOf, organisationTree, withAllBelow } from '../../world/organisations'

export default service('everybody', {
  GetTreeWithOuType: ({ world }) => organisationTree(world),
  /** One organisation holds the members of all shops. */
  GetMemberData: ({ world }) => [{ id: world.group.ouId, ouName: world.group.ouName }],
  /** Users who look after houses choose among these, all others among organisations. */
  GetOusByTypePage({ input, user, world }) {
    if (user.scopes?.includes(10))
      return paged(
        fields
          .filter(({ ouName }) => ouName.includes(String(input.searchKey ?? '')))
          .map((field, index) => ({ ...field, isRecent: !index })),
        input,
      )
    const rows = withAllBelow(organisationTree(world)).map(({ id, ouName, ouCode }) => ({
      id,
      ouName,
      ouCode,
    }))
    return paged(
      rows.filter((row) => `${row.ouCode} ${row.ouName}`.includes(input.searchKey ?? '')),
      input,
    )
  },
  /** All organisations use the same currency. The group does their accounts, except for the one that does its own. */
  Get({ input, world }) {
    const organisation = organisationOf(String(input.id).split(',')[0]) ?? refuse('组织不存在')
    const { id, ouName } =
      organisation.ouName === '电商公司'
        ? organisation
        : { ...organisation, id: world.group.ouId, ouName: world.group.ouName }
    return { ...organisation, baseCurrencyId: currencies[0].id, basBusiness: { stmOuId: id, stmOuId_OuName: ouName } }
  },
  GetWithCurrentUser({ user, world }) {
    const {
      login: _login,
      password: _password,
      title: _title,
      shopIds: _shops,
      sent: _sent,
      without: _without,
      lacks: _lacks,
      userContacts,
      versionType = 1,
      ...userFields
    } = user
    const { id, ouCode, ouName } = organisationOf(user.ouId)!
    return {
      ...userFields,
      userContacts: userContacts.map(({ contactId }) => ({ contactId })),
      ...world.group,
      ...{ id, ouId: id, ouCode, ouName },
      timeZoneId: 8,
      countryId: 1,
      versionType,
      employeeName: staffName(world, user),
      employeeCode: `E${user.employeeId}`,
      email: `${user.userCode}@demo.com`,
      // Scope 8 is BI, which only users with all systems have.
      applyScopeIds: user.scopes ?? (user.onlySystems ? [1, 7] : [1, 7, 8]),
    }
  },
})
