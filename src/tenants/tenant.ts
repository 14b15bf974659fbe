// The build puts another tenant's file in this one's place (angular.json, "fileReplacements").
export { wendra as tenant } from './tenant.wendra';
