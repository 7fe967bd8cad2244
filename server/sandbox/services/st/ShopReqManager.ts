export { shopApplications as default } from '../../storeTerminal/applications'
