import { service } from '../../service'

export default service(
  'everybody',
  {
    GetEnvironmentConfigurationByLoginDomainName: ({ input, origin, world }) =>
      `${input.groupLoginDomainName}.com` === world.group.groupCode
        ? [{ loginDomainName: origin, gatewayDomainName: origin, ossPublicAddress: `${origin}/pictures` }]
        : [],
  },
  { openMethods: ['GetEnvironmentConfigurationByLoginDomainName'] },
)
