import { performanceOfClerks } from '../../book/performance'
import { service } from '../../service'

export default service(['APPBI'], { GetEmpPerformanceList: performanceOfClerks })
