#include "database/sql/oracle_names.hpp"

#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"

namespace database {

std::string oracle_name(std::string_view name)
{
    constexpr std::string_view reserved =
        "access,add,all,alter,and,any,as,asc,audit,between,by,char,check,cluster,column,column_value,"
        "comment,compress,connect,create,current,date,decimal,default,delete,desc,distinct,drop,else,"
        "exclusive,exists,file,float,for,from,grant,group,having,identified,immediate,in,increment,index,"
        "initial,insert,integer,intersect,into,is,level,like,lock,long,maxextents,minus,mlslabel,mode,"
        "modify,nested_table_id,noaudit,nocompress,not,nowait,null,number,of,offline,on,online,option,or,"
        "order,pctfree,prior,public,raw,rename,resource,revoke,row,rowid,rownum,rows,select,session,set,"
        "share,size,smallint,start,successful,synonym,sysdate,table,then,to,trigger,uid,union,unique,"
        "update,user,validate,values,varchar,varchar2,view,whenever,where,with";
    return core::text_list_contains(reserved, name) ? core::text_printf("\"%s\"", core::str_upper(name))
                                                    : std::string{name};
}

} // namespace database
