import { walletService } from '../../till/walletService'

export default walletService('ALIPAY')
